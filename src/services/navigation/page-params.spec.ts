import { TestBed } from '@angular/core/testing';
import { provideRouter, Router, withRouterConfig } from '@angular/router';

import { CorePageAddresses } from './page-addresses';
import { CorePageParams, type CoreRouteParams } from './page-params';

describe('CorePageParams', () => {
  beforeEach(start);
  afterEach(() => sessionStorage.clear());

  it('writes ids and short texts into the path, but nothing secret', () => {
    const params = {
      userId: 5,
      mode: 'a b/c',
      name: 'Maths (old), 8: A',
      course: { id: 1 },
      token: 'abc',
      text: 'x'.repeat(99),
    };
    const pageParams = TestBed.inject(CorePageParams);

    expect(pageParams.addToPath('/main/home/user', params)).toBe(
      '/main/home/user;userId=5;mode=a%20b%2Fc;name=Maths%20%28old%29,%208:%20A',
    );
    expect(pageParams.addToPath('/main/home', params)).toBe('/main/home');
    expect(pageParams.addToPath('/login/credentials', params)).toBe('/login/credentials');
  });

  it.each([
    'Nets (old)',
    'Rice, fish',
    '10:30',
    'R&D @ $5 = ?',
    '100 % #1; a+b',
    'a/b\\c "d" \'e\' <f> [g] {h}',
    'Łódź ikan 🐟',
    '',
    'long '.repeat(9999),
  ])('a page finds all that it was opened with, also after a reload: %.20s', async (text) => {
    const record = { id: 3, text, token: 'abc', cookies: [{ name: 'password', value: text }] };
    const params = { text, record, isNew: true, token: 'def' };
    const address = TestBed.inject(CorePageAddresses).prepare('/main/home/list', params);
    expect(await readAt(address)).toEqual(params);

    start();
    expect(await readAt(address)).toEqual(params);
  });

  it('a page counts on what it was opened with, whatever stands in the path of the one around', async () => {
    const addresses = TestBed.inject(CorePageAddresses);
    const list = addresses.prepare('/main/home/list', { id: 1, title: 'Fish', mode: 'short' });
    const params = { id: 2, title: 'Fish '.repeat(20), mode: '' };

    expect(await readAt(addresses.prepare(`${list}/item`, params))).toEqual(params);
    expect(await readAt(`${list}/item`)).toEqual({ id: 1, title: 'Fish', mode: 'short' });
  });

  it('an item’s address says the same on phones, where its list isn’t around it', async () => {
    const texts = { title: 'Fish', id: '2' };

    expect(await readAt('/main/home/list;title=Fish;id=1/item;id=2')).toEqual(texts);
    expect(await readAt('/main/home/flat;title=Fish;id=1/item;id=2')).toEqual(texts);
  });

  it('login screens keep no secrets for a reload', () => {
    const params = { site: { url: 'https://a.b', token: 'abc' }, password: 'abc', name: 'Sri' };
    TestBed.inject(CorePageParams).store('/login/site', params);
    expect(TestBed.inject(CorePageParams).get('/login/site')).toBe(params);

    start();
    expect(TestBed.inject(CorePageParams).get('/login/site')).toEqual({
      site: { url: 'https://a.b' },
      name: 'Sri',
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

/** As after a reload. */
function start(): void {
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({
    providers: [
      provideRouter(
        [
          { path: 'main/home/list', children: [{ path: 'item', children: [] }] },
          { path: 'main/home/flat/item', children: [] },
        ],
        withRouterConfig({ paramsInheritanceStrategy: 'always' }),
      ),
    ],
  });
}

async function readAt(address: string): Promise<CoreRouteParams> {
  const router = TestBed.inject(Router);
  await router.navigateByUrl(address);
  let route = router.routerState.snapshot.root;
  while (route.firstChild) {
    route = route.firstChild;
  }

  return TestBed.inject(CorePageParams).read(route);
}
