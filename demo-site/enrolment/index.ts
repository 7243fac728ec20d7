/*
 * Lets people enter courses by themselves: with a key or freely, as a guest, or by paying on a
 * page of the site. The app first asks for the ways into a course, each with an id made from the
 * course and its place in the list, and sends that id back to join or enter. Joining and paying
 * end in the same enrolment, while guests are kept in a list of their own.
 */
import type { CoreEnrolmentMethod } from '../../src/course/enrolment/enrolment.contract.ts';
import { html } from '../core/html.ts';
import { signedIn } from '../core/pages.ts';
import { refuse } from '../core/refusal.ts';
import type { Text } from '../core/text.ts';
import { coursesOf, enrolmentOf, isOpenToGuest } from '../courses/data.ts';
import { feature, type Call } from '../feature.ts';
import type { Course, Joining } from '../courses/seed.ts';

const names: Record<Joining['type'], Text> = {
  self: { en: 'Join by yourself', id: 'Daftar sendiri' },
  guest: { en: 'Look inside as a guest', id: 'Lihat sebagai tamu' },
  fee: { en: 'Pay and join', id: 'Bayar dan daftar' },
};

/** How people come into courses by themselves. */
export default feature({
  name: 'enrolment',
  seed: () => ({}),

  functions: {
    core_enrol_get_course_methods: ({ courseid }, call) => {
      const course = findCourse(call, courseid);
      return (course.joining ?? []).map((way, index) => methodRecord(course, way, index, call));
    },

    enrol_self_join_course: ({ methodid, password }, call) => {
      const { course, way } = findWay(call, methodid, 'self');
      checkKey(way, password);
      join(course, call);
      return { status: true };
    },

    enrol_guest_enter_course: ({ methodid, password }, call) => {
      const { course, way } = findWay(call, methodid, 'guest');
      checkKey(way, password);
      coursesOf(call.site).guests.push({ courseid: course.id, userid: call.user.id });
      return { status: true };
    },
  },

  pages: {
    '/enrol/index.php': signedIn((visit) => {
      const course = findCourse(visit, Number(visit.query.get('id')));
      if (visit.form && course.joining?.some(({ type }) => type === 'fee')) {
        join(course, visit);
      }
      // Looked up after joining, so the answer to the payment already shows that they take part.
      const isIn = !!enrolmentOf(visit.site, visit.user, course.id);
      const button = { en: 'Pay Rp 750.000 and join', id: 'Bayar Rp 750.000 dan daftar' };
      const done = { en: 'You take part. See you there!', id: 'Anda terdaftar. Sampai jumpa!' };
      return {
        title: course.fullname,
        body: isIn
          ? html`<p>${visit.say(done)}</p>`
          : html`<form method="post"><button>${visit.say(button)}</button></form>`,
      };
    }),
  },
});

/** Hidden courses can't be joined. */
function findCourse({ site }: Call, courseid: number): Course {
  const course = coursesOf(site).courses.find(({ id }) => id === courseid);
  // Hidden and unknown courses get the same refusal.
  return course && !course.hidden ? course : refuse('invalidrecord');
}

/**
 * The second way into course 4 is 41, and `findWay` takes it apart again: 41 / 10 gives course 4,
 * the rest 1 the place. This holds for up to ten ways per course.
 */
const methodId = (course: Course, index: number) => course.id * 10 + index;

function findWay(call: Call, methodid: number, type: Joining['type']) {
  const course = findCourse(call, Math.floor(methodid / 10));
  const way = course.joining?.[methodid % 10];
  // The type must fit the function, so the id of a paid way can't be used to join for free.
  return way?.type === type ? { course, way } : refuse('invalidrecord');
}

function methodRecord(
  course: Course,
  way: Joining,
  index: number,
  { site, user, say }: Call,
): CoreEnrolmentMethod {
  // Guests who are already let in aren't asked for the key again.
  const isKnown = way.type === 'guest' && isOpenToGuest(site, user, course);
  return {
    id: methodId(course, index),
    courseid: course.id,
    type: way.type,
    name: say(names[way.type]),
    isopen: true,
    needskey: way.type !== 'fee' && !!way.key && !isKnown,
  };
}

function checkKey({ key }: Joining, password = ''): void {
  // Spaces around the key and capitals don't matter: ' ABC ' opens 'abc'. The stored key itself
  // must be in small letters.
  if (key && password.trim().toLowerCase() !== key) {
    refuse('wrongkey', {
      en: 'This isn’t the right key. Please check it and try again.',
      id: 'Kuncinya belum benar. Silakan periksa dan coba lagi.',
    });
  }
}

function join({ id }: Course, { site, user, now }: Call): void {
  // Joining again changes nothing, so an existing role and favourite stay.
  if (!enrolmentOf(site, user, id)) {
    const place = { courseid: id, userid: user.id, favourite: false, lastaccess: now };
    coursesOf(site).enrolments.push({ ...place, role: 'student' });
  }
}
