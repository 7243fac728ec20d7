import { UrlSegment, UrlSegmentGroup } from '@angular/router';

import { matchesPattern, pathToParent, resolvePath } from './paths';
import { buildRegExpUrlMatcher } from './route-helpers';

describe('paths', () => {
  it.each([
    ['/main/home/list/5', '../6', '/main/home/list/6'],
    ['/main/home/course;id=3/contents', '../../user', '/main/home/user'],
    ['/main/home/about', 'licenses', '/main/home/about/licenses'],
    ['/main/home?x=1', '../more/?y=/a/..', '/main/more?y=/a/..'],
    ['/main/home', '/login', '/login'],
    ['/main', '../../..', '/'],
  ])('%s, then %s, is %s', (current, path, expected) => {
    expect(resolvePath(current, path)).toBe(expected);
  });

  it.each([
    ['/main/messages/index/discussion/7', '**/messages/**/discussion/**', true],
    ['/main/messages/discussion/7', '**/messages/**/discussion/**', true],
    ['/main/messages/index', '**/messages/**/discussion/**', false],
    ['/main/home/tag/index;id=4/index-area', '**/tag/index/index-area', true],
    ['/main/home/tag/index', '**/tag/index/index-area', false],
  ])('%s fits %s: %s', (path, pattern, expected) => {
    expect(matchesPattern(path, pattern)).toBe(expected);
  });

  it.each([
    ['/main/messages/contacts/discussion/user/5', '/messages/contacts', '../../../'],
    ['/main/more/messages/contacts', '/messages/contacts', ''],
    ['/main/more/contacts/5', '/messages/contacts', ''],
  ])('from %s up to %s leads %s', (current, parent, expected) => {
    expect(pathToParent(current, parent)).toBe(expected);
  });

  it.each([
    ['course/5', 1],
    ['course/deep/deep/5/contents', 3],
    ['courses/list', 0],
    ['my/course', 0],
  ])('in %s, a course takes %i segments', (path, expected) => {
    const segments = path.split('/').map((name) => new UrlSegment(name, {}));
    const match = buildRegExpUrlMatcher(/^course(\/deep)*/)(
      segments,
      new UrlSegmentGroup(segments, {}),
      {},
    );

    expect(match?.consumed.length ?? 0).toBe(expected);
  });
});
