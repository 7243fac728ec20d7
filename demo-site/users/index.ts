import type {
  CoreUserParticipant,
  CoreUserParticipantsAnswer,
  CoreUserProfileRecord,
} from '../../src/services/user/user.contract.ts';
import { idOfContext } from '../core/contexts.ts';
import { draftFiles } from '../core/drafts.ts';
import { fullName, type Person } from '../core/people.ts';
import { need, refuse } from '../core/refusal.ts';
import type { DemoSite } from '../core/site.ts';
import {
  coursesOf,
  enrolmentOf,
  requireCourse,
  roles,
  shareCourse,
  teaches,
} from '../courses/data.ts';
import { pictureUrl } from '../core/pictures.ts';
import { feature, type Call } from '../feature.ts';
import { pluginFieldsOf, profileAnswers, profileFields } from '../core/profile-fields.ts';
import { drawPortrait } from '../core/portraits.ts';

export default feature({
  name: 'users',
  seed: () => ({}),
  since: { core_user_search_participants: '3.11' },

  functions: {
    core_user_get_profile: ({ userid, courseid }, call) => {
      const person = findPerson(call, userid);
      if (courseid) {
        requireCourse(call, courseid);
      }
      return person.status === 'deleted'
        ? { id: person.id, fullname: fullName(person) }
        : profile(person, courseid, call);
    },

    core_user_get_participants: ({ courseid, offset, limit }, call) =>
      participants(call, courseid, offset, limit, ''),

    core_user_search_participants: ({ courseid, search, offset, limit }, call) =>
      participants(call, courseid, offset, limit, search),

    core_user_view_user_profile: ({ userid, courseid }, call) => {
      if (courseid) {
        requireCourse(call, courseid);
      }
      requireVisible(call, findPerson(call, userid), courseid);
      return { status: true };
    },

    core_user_view_user_list: ({ courseid }, call) => {
      requireCourse(call, courseid);
      return { status: true };
    },

    core_user_get_preferences: ({ names }, { user }) => {
      const all = Object.entries(user.preferences);
      return Object.fromEntries(all.filter(([name]) => !names || names.includes(name)));
    },

    core_user_update_preferences: ({ preferences, disablenotifications }, { user }) => {
      for (const { name, value } of preferences) {
        if (value === undefined) {
          delete user.preferences[name];
        } else {
          user.preferences[name] = value;
        }
      }
      if (disablenotifications !== undefined) {
        user.preferences['disablenotifications'] = disablenotifications ? '1' : '0';
      }
      return { status: true };
    },

    core_user_update_picture: ({ userid, draftitemid }, { site, user, now }) => {
      if (userid !== user.id) {
        refuse('nopermissions');
      }
      const [file] = draftFiles(site, user, draftitemid);
      if (!file?.content.length || !/\.(gif|jpe?g|png|webp)$/i.test(file.filename)) {
        refuse('invalidparameter', {
          en: 'Please choose a picture.',
          id: 'Silakan pilih sebuah gambar.',
        });
      }
      user.picture = { filename: file.filename, content: file.content, modified: now };
      return { profileimageurl: pictureUrl(site, user) };
    },
  },

  files: {
    user: ({ contextid, area, itemid, path, user }, { site }) => {
      const person = site.person(idOfContext('user', contextid) ?? 0);
      if (!user || !person) {
        refuse('nopermissions');
      }
      if (area === 'draft') {
        return draftFiles(site, user, itemid).find((file) => file.filename === path);
      }
      return typeof person.picture === 'string'
        ? { filename: 'portrait.svg', content: drawPortrait(person.id, person.picture) }
        : person.picture;
    },
  },
});

/** The person, when the caller may know of them. */
function findPerson({ site, user }: Call, id: number): Person {
  const person = site.person(id) ?? refuse('invalidrecord');
  return shareCourse(site, user, person) ? person : refuse('nopermissions');
}

/** Refuses to show somebody who isn't here any more, or doesn't take part in the course that is asked about. */
function requireVisible(call: Call, person: Person, courseid?: number): void {
  if (person.status === 'deleted') {
    refuse('userdeleted', { en: 'This account was deleted.', id: 'Akun ini sudah dihapus.' });
  }
  if (courseid && !enrolmentOf(call.site, person, courseid) && !person.admin) {
    refuse('notenrolledprofile', {
      en: `${fullName(person)} doesn’t take part in this course.`,
      id: `${fullName(person)} tidak mengikuti mata pelajaran ini.`,
    });
  }
  if (person.status !== 'active') {
    refuse('wsaccessusersuspended', {
      en: 'This account isn’t active.',
      id: 'Akun ini tidak aktif.',
    });
  }
}

function profile(person: Person, courseid: number | undefined, call: Call): CoreUserProfileRecord {
  const { site, user, now, say } = call;
  const enrolment = courseid ? enrolmentOf(site, person, courseid) : undefined;
  const seesContact = user.admin || user.id === person.id;
  return {
    id: person.id,
    ...names(site, person),
    description: person.description && say(person.description),
    city: person.city,
    country: person.country,
    // The zone of the site.
    timezone: '99',
    interests: person.interests,
    url: person.url,
    customfields: [...profileFields, ...pluginFieldsOf(site)].flatMap((field) => {
      const { type, shortname, name } = field;
      const value =
        'answers' in field
          ? field.answers[person.id]
          : (person.answers ?? profileAnswers[person.id])?.[shortname];

      return value ? { type, shortname, name: say(name), value: say(value) } : [];
    }),
    firstaccess: person.firstaccess,
    lastaccess: person.lastaccess,
    isonline: now - person.lastaccess < 300,
    ...(seesContact && {
      username: person.username,
      email: person.email,
      phone1: person.phone1,
    }),
    ...(courseid && {
      roles: enrolment && [{ ...roles[enrolment.role], name: say(roles[enrolment.role].name) }],
      groups: coursesOf(site)
        .groups.filter((group) => group.courseid === courseid && group.members.includes(person.id))
        .map(({ id, name }) => ({ id, name })),
    }),
  };
}

function names(site: DemoSite, person: Person) {
  const picture = pictureUrl(site, person);
  return {
    fullname: fullName(person),
    firstname: person.firstname,
    lastname: person.lastname,
    profileimageurl: picture,
    profileimageurlsmall: picture,
  };
}

function participants(
  call: Call,
  courseid: number,
  offset: number,
  limit: number,
  search: string,
): CoreUserParticipantsAnswer {
  const { site } = call;
  need({ offset, limit }, 'offset', 'limit');
  requireCourse(call, courseid);
  const isTeacher = teaches(site, call.user, courseid);
  const shown = isTeacher ? ['active', 'suspended'] : ['active'];
  const found = coursesOf(site)
    .enrolments.filter((entry) => entry.courseid === courseid)
    .map(({ userid, lastaccess }) => ({ person: site.person(userid)!, lastaccess }))
    .filter(({ person }) => shown.includes(person.status))
    .filter(({ person }) => fullName(person).toLowerCase().includes(search.trim().toLowerCase()))
    .sort((a, b) => fullName(a.person).localeCompare(fullName(b.person), 'id'));
  return {
    participants: found
      .slice(offset, offset + limit)
      .map(({ person, lastaccess }): CoreUserParticipant => ({
        id: person.id,
        ...names(site, person),
        lastaccess: person.lastaccess,
        lastcourseaccess: lastaccess,
      })),
    total: found.length,
  };
}
