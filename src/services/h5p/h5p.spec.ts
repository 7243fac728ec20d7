import type { CoreSite } from '@/services/sites/site';
import { CoreUrl } from '@/services/text/url';
import { CoreH5P } from './h5p';

const SITE = 'https://school.example/learn';
const PLAYER = `${SITE}/h5p/embed.php?url=a`;
const PACKAGE = `${SITE}/pluginfile/1/core_h5p/export/0/a.h5p`;

const siteWith = (changes: object = {}) =>
  ({
    canDownloadFiles: () => true,
    isOfflineDisabled: () => false,
    isFeatureDisabled: () => false,
    isVersionGreaterEqualThan: () => true,
    containsUrl: (url: string) => CoreUrl.isInSite(url, SITE),
    ...changes,
  }) as unknown as CoreSite;

it.each([
  ['the site’s own', PLAYER, PACKAGE, {}, true],
  ['a package from elsewhere', PLAYER, 'https://elsewhere.example/pluginfile/a.h5p', {}, false],
  ['a package beside the site', PLAYER, `${SITE}/../other/pluginfile/a.h5p`, {}, false],
  ['a player from elsewhere', 'https://elsewhere.example/h5p/embed.php', PACKAGE, {}, false],
  ['no package', PLAYER, '', {}, false],
  ['no downloads', PLAYER, PACKAGE, { canDownloadFiles: () => false }, false],
  ['only on the site', PLAYER, PACKAGE, { isFeatureDisabled: () => true }, false],
])('keeps contents: %s', (_, onlinePlayerUrl, fileUrl, changes, isKept) => {
  expect(CoreH5P.canKeep(siteWith(changes), { onlinePlayerUrl, fileUrl })).toBe(isKept);
});
