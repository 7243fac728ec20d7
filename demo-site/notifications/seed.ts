/*
 * Builds the notifications that the demo site starts with. Most are derived from the seeds of
 * forums, assignments and badges, so their subjects and links fit what those contain; the rest are
 * written out in two lists. Each source gives entries with a time but no receiver. These are
 * merged, cut to the newest where a number is wanted, and then stored with an id, a receiver and a
 * read time. All times are counted back from the site's own now.
 */
import { seedAssigns } from '../assigns/seed.ts';
import { awards, badgePicture, badges } from '../badges/seed.ts';
import { ago, day, hour, onEarlierDay } from '../core/school-time.ts';
import type { DemoSite } from '../core/site.ts';
import { say, type Language, type Text } from '../core/text.ts';
import { specialStudent } from '../courses/special-cases.ts';
import { seedForums } from '../forums/seed.ts';
import { gradedNews } from './graded.ts';
import type { NewNotification, Notification, NotificationsData } from './data.ts';

/**
 * Has no receiver yet, so that one entry can go to several people, as the news does to Siti and
 * the teacher.
 */
type Start = Omit<NewNotification, 'to'>;

/** What somebody has got, and when. */
type Past = Start & { time: number };

const [teacher, admin, siti, made] = [3, 2, 4, 5];

/** What leads to no work of anybody, the newest first. */
const news: Start[] = [
  {
    from: teacher,
    subject: { en: 'Please read this before Tuesday', id: 'Tolong baca ini sebelum Selasa' },
    text: {
      en: '<p>“Three ways to live with salt” takes ten minutes, and we begin with it on Tuesday.</p>',
      id: '<p>“Tiga cara hidup dengan garam” hanya sepuluh menit, dan kita mulai dari situ hari Selasa.</p>',
    },
    component: 'mod_page',
    name: 'reminder',
    url: '/mod/page/view.php?id=120',
    courseid: 2,
  },
  {
    subject: {
      en: 'The library closes early on Friday',
      id: 'Perpustakaan tutup lebih awal hari Jumat',
    },
    text: {
      en: '<p>We close at 13:00 for the stocktaking. Books that are due then can come back on Monday.</p>',
      id: '<p>Kami tutup pukul 13.00 untuk stok opname. Buku yang jatuh tempo hari itu boleh dikembalikan hari Senin.</p>',
    },
    component: 'tavrek',
    name: 'notices',
  },
  {
    subject: { en: 'New sign-in to your account', id: 'Ada yang masuk ke akun Anda' },
    text: {
      en: '<p>Somebody has signed in with your password, from Bandung. If it wasn’t you, change it now.</p>',
      id: '<p>Seseorang masuk dengan kata sandi Anda, dari Bandung. Kalau bukan Anda, segera ganti.</p>',
    },
    component: 'tavrek',
    name: 'newlogin',
    url: '/login/change_password.php',
  },
  {
    from: admin,
    subject: { en: 'Photo competition of the province', id: 'Lomba foto tingkat provinsi' },
    text: {
      en: '<p>Send up to three photos by the end of the month: https://lomba.example/foto</p>',
      id: '<p>Kirim paling banyak tiga foto sampai akhir bulan: https://lomba.example/foto</p>',
    },
    component: 'tavrek',
    name: 'notices',
    url: 'https://lomba.example/foto',
  },
];

/** What no school would send. */
const odd: Start[] = [
  {
    subject: { en: 'Backup finished', id: 'Cadangan selesai' },
    text: '',
    component: 'local_backup',
    name: 'done',
    url: 'javascript:alert(1)',
    customdata: '{"courseid": 2, "appurl":',
  },
  {
    from: 999_999,
    subject: {
      en: '<b>Reminder</b> from somebody who has left, with a subject that goes on and on, because whoever wrote it wanted to say everything in the first line, and then had nothing left to say below',
      id: '<b>Pengingat</b> dari seseorang yang sudah keluar, dengan judul yang tidak habis-habis, karena penulisnya ingin mengatakan semuanya di baris pertama, lalu tidak ada lagi yang tersisa di bawahnya',
    },
    text: '<p>…</p>',
    component: 'mod_gone',
    name: 'reminder',
    customdata: { courseid: 2 },
  },
];

/** The posts of others that somebody hears of, as the forums have them. */
function postsFor(site: DemoSite, userid: number): Past[] {
  // The ids of these discussions and posts end up in the links below.
  const { modules, forums, discussions, posts } = seedForums(site.now);

  // Discussions of a group are left out, since nothing here looks at who belongs to it. After
  // that, the person's own posts, private replies and posts with pictures are dropped too.
  return discussions
    .filter(({ groupid }) => !groupid)
    .flatMap(({ id, forumid, subscribers }) => {
      const forum = forums.find((one) => one.id === forumid)!;
      const courseid = modules.find(({ instance }) => instance === forumid)?.course;
      // Following the whole forum or just this discussion is enough.
      const hears = forum.subscribers.includes(userid) || subscribers.includes(userid);

      // A forum of the type qanda gives nothing, even to its subscribers.
      return hears && forum.type !== 'qanda'
        ? posts
            .filter(({ discussionid }) => discussionid === id)
            .map((post) => ({ ...post, courseid }))
        : [];
    })
    .filter((post) => post.userid !== userid && !post.isprivatereply && !post.pictures.length)
    .map(({ id, userid: from, discussionid, subject, message: text, created: time, courseid }) => ({
      ...{ from, subject, text, time, courseid },
      component: 'mod_forum',
      name: 'posts',
      url: `/mod/forum/discuss.php?d=${discussionid}#p${id}`,
    }));
}

/** The work of somebody that was graded. */
function gradesOf(site: DemoSite, userid: number): Past[] {
  const { grades, modules } = seedAssigns(site.now);

  // Only grades in one of these two states become news; a grade in any other state is left out.
  return grades
    .filter((grade) => grade.userid === userid && ['', 'released'].includes(grade.state))
    .map(({ assignid, by: from, time }) => {
      // Each grade must belong to a listed assignment, or gradedNews gets no module to describe.
      const module = modules.find(({ instance }) => instance === assignid)!;

      // The grader and the time come last, so they win over fields of the same name in the news.
      return { ...gradedNews(module), from, time };
    });
}

/**
 * Turns each award of the person into a notification. The award has the hash for the link and its
 * age in days, the badge has the texts, and the picture travels in customdata.
 */
function badgesOf(site: DemoSite, userid: number): Past[] {
  return awards
    .filter((award) => award.userid === userid)
    .map(({ badge: id, hash, daysAgo }) => {
      // An award has to name a badge that exists, since its name and description are read straight
      // away.
      const { name, description } = badges.find((badge) => badge.id === id)!;

      return {
        subject: inBoth((language) =>
          language === 'en'
            ? `You have earned a badge: ${say(name, language)}`
            : `Anda memperoleh lencana: ${say(name, language)}`,
        ),
        text: inBoth((language) => `<p>${say(description, language)}</p>`),
        component: 'tavrek',
        name: 'badgerecipientnotice',
        url: `/badges/badge.php?hash=${hash}`,
        customdata: { notificationiconurl: badgePicture(site, id) },
        time: onEarlierDay(site.now, daysAgo),
      };
    });
}

/** The first task of the course "Writing reports". */
function firstTask(site: DemoSite): Past {
  // Takes the first assignment of the seed, so the order there decides which one this is, and
  // there has to be at least one.
  const [{ id, name, course }] = seedAssigns(site.now).modules;

  return {
    from: teacher,
    subject: {
      en: `There is something new to do: ${say(name, 'en')}`,
      id: `Ada tugas baru: ${say(name, 'id')}`,
    },
    text: {
      en: '<p>Choose your place before you begin, and take something to write with.</p>',
      id: '<p>Pilih tempatmu sebelum mulai, dan bawa alat tulis.</p>',
    },
    component: 'mod_assign',
    name: 'assign_due_soon',
    url: `/mod/assign/view.php?id=${id}`,
    courseid: course,
    time: ago(site.now, 15 * day),
  };
}

/**
 * Calls the writer once for each language. That way a name that is a plain string and one with
 * translations can both go into a longer sentence.
 */
const inBoth = (write: (language: Language) => string): Text => ({
  en: write('en'),
  id: write('id'),
});

/**
 * Siti has 55, of which 8 are new; Made has exactly 20, Budi a few, and Hendra the odd ones. They tell of what is there: whoever
 * follows one finds it.
 */
export function seedNotifications(site: DemoSite): NotificationsData {
  const { now } = site;
  const notifications: Notification[] = [];
  // Spaces the entries an hour apart and keeps the list's order, newest first: the first is 0.2
  // hours or 12 minutes old, the second 1.2 hours, the third 2.2.
  const recent = (starts: Start[]): Past[] =>
    starts.map((start, index) => ({ ...start, time: ago(now, (0.2 + index) * hour) }));
  // Sorts the given array itself, so callers hand over a fresh one. With fewer entries than asked
  // for, all of them stay.
  const newest = (count: number, past: Past[]) =>
    past.sort((a, b) => b.time - a.time).slice(0, count);
  // Expects the newest first, because the first entries of the list are the ones left unread.
  const add = (to: number, unread: number, past: Past[]) => {
    // Stores from the oldest to the newest, so that newer ones get higher ids for each person. The
    // index is still the place in the newest-first list: with three entries, 2 is stored first and
    // 0 last. Spreading the entries makes a copy, so the reversal leaves the given list as it is.
    for (const [index, one] of [...past.entries()].reverse()) {
      // Zero means unread. The others count as read at the moment they came.
      const timeread = index < unread ? 0 : one.time;
      // The id is the length of the shared list plus one, which is unique across people as long as
      // nothing is removed in between. Changing the order of the calls below changes the ids.
      notifications.push({ ...one, id: notifications.length + 1, to, timeread });
    }
  };
  const workOf = (userid: number) =>
    [postsFor, gradesOf, badgesOf].flatMap((find) => find(site, userid));
  // The first task is added after the cut, so it is there however much other work Siti has: up to
  // 54 and this one.
  add(siti, 8, [...newest(54, [...recent(news), ...workOf(siti)]), firstTask(site)]);
  add(made, 20, newest(20, workOf(made)));
  // Skips the first piece of news, which the teacher has sent. Of the three that remain, the
  // newest is unread.
  add(teacher, 1, recent(news.slice(1)));
  add(specialStudent.id, odd.length, recent(odd));

  return { notifications, devices: [], pushes: [] };
}
