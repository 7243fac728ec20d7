/*
 * Answers the calls about badges and draws their pictures. The badges themselves are fixed and
 * come from `seed.ts`; only the awards are seeded into the site's data, each with a time worked
 * out from its age in days. Both calls that list awards shape them through `issued`, which joins
 * an award with its badge, while `core_badges_get_badge` describes a badge without anybody who
 * holds it.
 */
import type {
  AddonBadgesBadgeClass,
  AddonBadgesIssuedBadge,
} from '../../src/social/badges/badges.contract.ts';
import { fullName } from '../core/people.ts';
import { refuse, requireById } from '../core/refusal.ts';
import { onEarlierDay } from '../core/school-time.ts';
import { coursesOf, shareCourse } from '../courses/data.ts';
import { feature, type Call } from '../feature.ts';
import { awards, badgePicture, badges, type Award, type Badge } from './seed.ts';

interface Data {
  awards: (Award & { time: number })[];
}

const issuer = { name: 'SMA Nusantara', email: 'office@nusantara.example' };

export default feature({
  name: 'badges',
  // The age becomes a time once, when the data is seeded, so an award keeps its date however long
  // the site runs.
  seed: ({ now }): Data => ({
    awards: awards.map((award) => ({
      ...award,
      time: onEarlierDay(now, award.daysAgo),
    })),
  }),
  since: { core_badges_get_user_badge_by_hash: '4.5', core_badges_get_badge: '4.5' },

  functions: {
    // Badges are given only to somebody who shares a course with the person. A `courseid` of 0, or
    // none, means all badges; any other leaves out those of the whole site. Filtering makes a new
    // array, so sorting by the newest doesn't reorder the stored awards.
    core_badges_get_user_badges: ({ courseid, userid }, call) => {
      const { site, user, data } = call;
      const person = site.person(userid) ?? refuse('invalidrecord');
      if (!shareCourse(site, user, person)) {
        refuse('nopermissions');
      }
      return {
        badges: data.awards
          .filter((award) => award.userid === userid)
          .filter((award) => !courseid || badgeOf(award).course === courseid)
          .sort((a, b) => b.time - a.time)
          .map((award) => issued(award, call)),
      };
    },

    // An unknown hash gives an empty list, not a refusal.
    core_badges_get_user_badge_by_hash: ({ hash }, call) => ({
      badges: call.data.awards
        .filter((award) => award.hash === hash)
        .map((award) => issued(award, call)),
    }),

    core_badges_get_badge: ({ id }, call): { badge: AddonBadgesBadgeClass } => {
      const badge = requireById(badges, id);
      const { name, description, course, alignment } = badge;
      return {
        badge: {
          name: call.say(name),
          image: badgePicture(call.site, badge.id),
          issuer: issuer.name,
          courseid: course,
          coursefullname: courseName(call, course),
          description: call.say(description),
          alignment,
        },
      };
    },
  },

  files: {
    // The picture is drawn anew on each request, and an unknown id gives undefined. The item id is
    // the one that `badgePicture` puts into the address.
    badges: ({ itemid }) => {
      const badge = badges.find(({ id }) => id === itemid);
      return badge && { filename: 'badge.svg', content: draw(badge) };
    },
  },
});

/**
 * Every award has to name a badge that exists; nothing here handles a missing one.
 */
const badgeOf = ({ badge }: Award) => badges.find(({ id }) => id === badge)!;

/**
 * Undefined for badges of the whole site, which have no course.
 */
const courseName = ({ site, say }: Call<Data>, id?: number) =>
  id ? say(coursesOf(site).courses.find((course) => course.id === id)!.fullname) : undefined;

function issued(award: Award & { time: number }, call: Call<Data>): AddonBadgesIssuedBadge {
  const { site, say } = call;
  const badge = badgeOf(award);
  // The names of the person and the course are sent only from release 4.5 on; before that the
  // fields are undefined.
  const isNew = Number(site.settings.release) >= 4.5;
  // The end is reckoned from the award: first aid, given 100 days ago for 365, holds for 265 more,
  // while the reader's 30 days ran out 40 days ago. A badge without `holds` gets no end. An empty
  // `related` stays an empty list, and an absent one stays absent.
  return {
    uniquehash: award.hash,
    name: say(badge.name),
    badgeurl: badgePicture(site, badge.id),
    dateissued: award.time,
    dateexpire: badge.holds && award.time + badge.holds,
    recipientfullname: isNew ? fullName(site.person(award.userid)!) : undefined,
    issuername: issuer.name,
    issuercontact: issuer.email,
    version: '1',
    language: say({ en: 'English', id: 'Bahasa Indonesia' }),
    description: say(badge.description),
    imageauthorname: 'Kartika Sari',
    courseid: badge.course,
    coursefullname: isNew ? courseName(call, badge.course) : undefined,
    endorsement: badge.endorsed
      ? {
          issuername: 'Balai Taman Hutan',
          issueremail: 'balai@hutan.example',
          issuerurl: 'https://hutan.example',
          dateissued: award.time,
          claimid: 'https://hutan.example/sahabat-bakau',
          claimcomment: say({
            en: 'We have seen the seedlings: they are doing well.',
            id: 'Kami sudah melihat bibitnya: tumbuh dengan baik.',
          }),
        }
      : undefined,
    relatedbadges: badge.related?.map((id) => ({
      name: say(badges.find((one) => one.id === id)!.name),
    })),
    alignment: badge.alignment,
  };
}

/**
 * Later shapes cover earlier ones: the ribbon comes first so that the disc hides its upper end.
 * `drawing` is stroked in white and not filled.
 */
const draw = ({ color, drawing }: Badge) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100">
    <path d="M32 70l-8 28 16-8 10 8 10-8 16 8-8-28z" fill="#c9962f"/>
    <circle cx="50" cy="50" r="44" fill="${color}"/><circle cx="50" cy="50" r="37" fill="none" stroke="#fff" stroke-width="2"/>
    <path d="${drawing}" fill="none" stroke="#fff" stroke-width="6" stroke-linecap="round" stroke-linejoin="round"/>
  </svg>`;
