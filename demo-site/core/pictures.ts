import { contextOf } from './contexts.ts';
import { fileUrl } from './files.ts';
import type { Person } from './people.ts';
import type { DemoSite } from './site.ts';

/** People without a picture get the theme's, which apps may replace by initials. */
export function pictureUrl(site: DemoSite, person: Person): string {
  const { picture } = person;
  if (!picture) {
    return `${site.url}/theme/image.php/${site.settings.theme}/core/-1/u/f1`;
  }
  return fileUrl(site, {
    contextid: contextOf('user', person.id),
    component: 'user',
    area: 'icon',
    itemid: typeof picture === 'string' ? 1 : picture.modified,
    path: typeof picture === 'string' ? 'portrait.svg' : picture.filename,
  });
}
