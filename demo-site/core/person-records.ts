import { fullName, type Person } from './people.ts';
import { pictureUrl } from './pictures.ts';
import type { DemoSite } from './site.ts';

/** Somebody, as lists of people have them. */
export const personRecord = (site: DemoSite, person: Person) => ({
  id: person.id,
  fullname: fullName(person),
  profileimageurl: pictureUrl(site, person),
});

/** Somebody, as what they have written names them. */
export function authorOf(site: DemoSite, userid: number) {
  const author = site.person(userid)!;

  return { userid, userfullname: fullName(author), userpictureurl: pictureUrl(site, author) };
}
