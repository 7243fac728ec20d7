import { badgePicture } from '../badges/seed.ts';
import { ago, hour } from '../core/school-time.ts';
import type { DemoSite } from '../core/site.ts';
import { specialStudent } from '../courses/special-cases.ts';
import type { NewNotification, Notification, NotificationsData } from './data.ts';

type Start = Omit<NewNotification, 'to'>;

const [teacher, admin, siti, made] = [3, 2, 4, 5];

const topics = [
  { en: 'Who has seen fiddler crabs?', id: 'Siapa yang melihat kepiting biola?' },
  { en: 'Boat on Saturday', id: 'Perahu hari Sabtu' },
  { en: 'How do you draw pneumatophores?', id: 'Bagaimana menggambar akar napas?' },
  { en: 'Photos from the river mouth', id: 'Foto dari muara' },
];
const replies = [
  {
    en: 'I saw three near the jetty, just before high tide.',
    id: 'Saya lihat tiga ekor di dekat dermaga, sebelum pasang.',
  },
  {
    en: 'Take the early one. At nine it gets too hot to count anything.',
    id: 'Ambil yang pagi. Jam sembilan sudah terlalu panas untuk menghitung.',
  },
  {
    en: 'Start with the longest one, and leave out the mud.',
    id: 'Mulai dari yang paling panjang, dan lumpurnya tidak usah.',
  },
  { en: 'Mine are blurred, but the crab is there!', id: 'Punya saya buram, tapi kepitingnya ada!' },
];
const tasks = [
  { en: 'A day at the market', id: 'Sehari di pasar' },
  { en: 'Interview with a neighbour', id: 'Wawancara dengan tetangga' },
  { en: 'Notes from the bus', id: 'Catatan dari bus' },
];

/** Of every kind that people get, the newest first. */
const kindsOf = (site: DemoSite): Start[] => [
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
      en: 'You have earned a badge: Friend of the mangroves',
      id: 'Anda memperoleh lencana: Sahabat bakau',
    },
    text: {
      en: '<p>For twenty hours at the river mouth, in rain and sun. Well done!</p>',
      id: '<p>Untuk dua puluh jam di muara, saat hujan dan panas. Hebat!</p>',
    },
    component: 'tavrek',
    name: 'badgerecipientnotice',
    url: '/badges/badge.php?hash=5f0c1b',
    customdata: { notificationiconurl: badgePicture(site, 1) },
  },
  {
    subject: { en: 'The library closes early today', id: 'Perpustakaan tutup lebih awal hari ini' },
    text: {
      en: '<p>We close at 13:00 for the stocktaking. Books that are due today can come back tomorrow.</p>',
      id: '<p>Kami tutup pukul 13.00 untuk stok opname. Buku yang jatuh tempo hari ini boleh dikembalikan besok.</p>',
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

function usual(index: number): Start {
  const turn = Math.floor(index / 3);
  if (index % 3 === 0) {
    const task = tasks[turn % tasks.length];
    return {
      from: teacher,
      subject: {
        en: `Budi Santoso has graded “${task.en}”`,
        id: `Budi Santoso menilai “${task.id}”`,
      },
      text: {
        en: '<p>Your grade and what I think of it are there now.</p>',
        id: '<p>Nilai dan catatan saya sudah bisa dilihat.</p>',
      },
      component: 'mod_assign',
      name: 'assign_notification',
      url: `/mod/assign/view.php?id=${1000 + (turn % tasks.length)}`,
    };
  }
  const topic = topics[index % topics.length];
  const reply = replies[index % replies.length];
  return {
    from: index % 3 === 1 ? made : 20 + (index % 11),
    subject: { en: `Re: ${topic.en}`, id: `Re: ${topic.id}` },
    text: { en: `<p>${reply.en}</p>`, id: `<p>${reply.id}</p>` },
    component: 'mod_forum',
    name: 'posts',
    url: `/mod/forum/discuss.php?d=${1 + (index % topics.length)}#p${index}`,
    courseid: 2,
  };
}

/** Siti has 55, of which 8 are new; Made has exactly 20, Budi a few, and Hendra the odd ones. */
export function seedNotifications(site: DemoSite): NotificationsData {
  const { now } = site;
  const kinds = kindsOf(site);
  const notifications: Notification[] = [];
  const add = (to: number, count: number, unread: number, first: Start[] = []) => {
    const starts = Array.from({ length: count }, (_, index) => first[index] ?? usual(index));
    for (const [index, start] of [...starts.entries()].reverse()) {
      const hours = 0.2 + index + (index * index) / 10;
      const time = ago(now, hours * hour);
      const timeread = index < unread ? 0 : ago(now, (hours - 0.5) * hour);
      notifications.push({ ...start, id: notifications.length + 1, to, time, timeread });
    }
  };
  add(siti, 55, 8, kinds);
  add(made, 20, 20);
  add(teacher, 3, 1, kinds.slice(2));
  add(specialStudent.id, odd.length, odd.length, odd);

  return { notifications, devices: [], pushes: [] };
}
