import { pictureOf } from '../courses/contents.ts';
import { coursesOf, enrolmentOf } from '../courses/data.ts';
import type { Call } from '../feature.ts';

const styles = {
  row: 'display: grid; grid-template-columns: repeat(auto-fit, minmax(6rem, 1fr)); gap: 8px',
  card: 'overflow: hidden; border: 1px solid #8884; border-radius: 10px; text-decoration: none',
  picture: 'display: block; width: 100%; height: clamp(5rem, 16vw, 11rem); object-fit: cover',
  name: 'display: block; padding: 8px 2px; font-size: clamp(0.875rem, 2vw, 1rem); text-align: center',
};

/** The markup of a block that leads to those of the courses in which somebody is, each with its picture and its subject. */
export function courseCards(ids: number[], { site, user, say }: Call): string {
  const cards = coursesOf(site)
    .courses.filter(({ id }) => ids.includes(id) && enrolmentOf(site, user, id))
    .map(
      (course) =>
        `<a href="${site.url}/course/view.php?id=${course.id}" style="${styles.card}">` +
        `<img src="${pictureOf(course, site)}" alt="" style="${styles.picture}">` +
        `<span style="${styles.name}">${say(course.fullname).split(':')[0]}</span></a>`,
    );

  return cards.length ? `<div style="${styles.row}">${cards.join('')}</div>` : '';
}
