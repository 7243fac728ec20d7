import { TestBed } from '@angular/core/testing';

import { CorePageParams } from './page-params';

describe('CorePageParams', () => {
  it('writes ids and short texts into the path, but nothing secret', () => {
    const params = {
      userId: 5,
      mode: 'a b/c',
      course: { id: 1 },
      token: 'abc',
      text: 'x'.repeat(99),
    };
    const pageParams = TestBed.inject(CorePageParams);

    expect(pageParams.addToPath('/main/home/user', params)).toBe(
      '/main/home/user;userId=5;mode=a%20b%2Fc',
    );
    expect(pageParams.addToPath('/main/home', params)).toBe('/main/home');
    expect(pageParams.addToPath('/login/credentials', params)).toBe('/login/credentials');
  });

  it('keeps records for a reload, without their secrets', () => {
    const params = { site: { url: 'https://a.b', token: 'abc' } };
    TestBed.inject(CorePageParams).store('/login/site', params);
    expect(TestBed.inject(CorePageParams).get('/login/site')).toBe(params);
    expect(JSON.stringify(sessionStorage)).not.toContain('abc');

    TestBed.resetTestingModule();
    expect(TestBed.inject(CorePageParams).get('/login/site')).toMatchObject({
      site: { url: 'https://a.b' },
    });
    TestBed.inject(CorePageParams).clear();
    expect(sessionStorage.length).toBe(0);
  });

  it('does without a record that leads back to itself', () => {
    const params: Record<string, unknown> = {};
    params['self'] = params;
    TestBed.inject(CorePageParams).store('/page', params);

    expect(TestBed.inject(CorePageParams).get('/page')).toBe(params);
  });
});
