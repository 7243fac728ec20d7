/*
 * Keeps the accounts as one list of short entries and makes full records of them for a given
 * moment. An entry holds only what sets a person apart, and seedPeople fills in the rest.
 * Passwords are hashed once, when the module loads, and later calls look the hashes up by user
 * name. The list is only a template: callers get copies, so that what changes in one set of
 * records doesn't reach the list or another set.
 */
import { hashPassword, type Person } from '../core/people.ts';
import type { Portrait } from './portraits.ts';

/**
 * In seconds, so the time that seedPeople gets has to be in seconds too.
 */
const day = 86_400;

/** Everybody with an account. The password is the user name. */
const people: (Pick<Person, 'id' | 'username' | 'firstname' | 'lastname'> & Partial<Person>)[] = [
  {
    id: 2,
    username: 'admin',
    picture: 'scarf',
    firstname: 'Ratna',
    lastname: 'Wulandari',
    admin: true,
    phone1: '+62 21 5550 123',
    description: {
      en: '<p>I look after this site. Write to me when something doesn’t work.</p>',
      id: '<p>Saya mengelola situs ini. Tulis kepada saya kalau ada yang tidak berfungsi.</p>',
    },
  },
  {
    id: 3,
    username: 'teacher',
    picture: 'short',
    firstname: 'Budi',
    lastname: 'Santoso',
    interests: 'mangrove, bersepeda, fotografi',
    description: {
      en: '<p>I teach biology and geography. On Tuesdays and Thursdays you find me in the laboratory until four.</p>',
      id: '<p>Saya mengajar biologi dan geografi. Selasa dan Kamis saya ada di laboratorium sampai pukul empat.</p>',
    },
  },
  {
    id: 4,
    username: 'student',
    picture: 'scarf',
    firstname: 'Siti',
    lastname: 'Rahmawati',
    interests: 'bulu tangkis, memasak',
    description: {
      en: '<p>Class 11 A. I play badminton and would like to study medicine.</p>',
      id: '<p>Kelas 11 A. Saya suka bulu tangkis dan ingin kuliah kedokteran.</p>',
    },
  },
  { id: 5, username: 'student2', picture: 'short', firstname: 'Made', lastname: 'Pratama' },
  { id: 6, username: 'student3', firstname: 'Maria', lastname: 'Simbolon' },

  // People who can't come in just like that.
  {
    id: 7,
    username: 'unconfirmed',
    picture: 'short',
    firstname: 'Rizky',
    lastname: 'Hidayat',
    status: 'unconfirmed',
  },
  {
    id: 8,
    username: 'suspended',
    picture: 'short',
    firstname: 'Agus',
    lastname: 'Setiawan',
    status: 'suspended',
  },
  {
    id: 9,
    username: 'newpassword',
    picture: 'long',
    firstname: 'Dewi',
    lastname: 'Lestari',
    condition: 'forcepasswordchangenotice',
  },
  {
    id: 10,
    username: 'newrules',
    picture: 'short',
    firstname: 'Yusuf',
    lastname: 'Maulana',
    condition: 'policynotagreed',
  },
  {
    id: 11,
    username: 'incomplete',
    picture: 'long',
    firstname: 'Kartika',
    lastname: 'Sari',
    condition: 'profileincomplete',
    preferences: { message_blocknoncontacts: '1' },
  },
  {
    id: 12,
    username: 'nomail',
    picture: 'short',
    firstname: 'Wayan',
    lastname: 'Sudarma',
    email: '',
    preferences: { message_blocknoncontacts: '1' },
  },

  ...[
    ['Andi', 'Wijaya', 'short'],
    ['Ayu', 'Kusumaningrum', 'long'],
    ['Bayu', 'Nugroho', 'short'],
    ['Citra', 'Permatasari', 'scarf'],
    ['Daniel', 'Tampubolon'],
    ['Fitri', 'Handayani', 'scarf'],
    ['Galih', 'Ramadhan', 'short'],
    ['Hana', 'Syafitri', 'scarf'],
    ['Ilham', 'Firmansyah'],
    ['Jessica', 'Halim', 'long'],
    ['Komang', 'Adnyana', 'short'],
    ['Lia', 'Marlina', 'long'],
    ['Muhammad Fadhil', 'Abdurrahman Al-Ghifari'],
    ['Nadia', 'Putri', 'scarf'],
    ['Oktavianus', 'Lamba'],
    ['Putu', 'Saraswati', 'long'],
    ['Reza', 'Pahlevi', 'short'],
    ['Tiara', 'Anggraini'],
  ].map(([firstname, lastname, picture], index) => ({
    id: 20 + index,
    username: `${firstname}.${lastname}`.toLowerCase().replace(/ /g, ''),
    firstname,
    lastname,
    picture: picture as Portrait | undefined,
  })),

  // Who teaches the other classes.
  {
    id: 40,
    username: 'sri.hartati',
    picture: 'scarf',
    firstname: 'Sri',
    lastname: 'Hartati',
  },
  {
    id: 41,
    username: 'tono.kurniawan',
    picture: 'short',
    firstname: 'Tono',
    lastname: 'Kurniawan',
  },
  { id: 42, username: 'ursula.nainggolan', firstname: 'Ursula', lastname: 'Nainggolan' },
  {
    id: 43,
    username: 'wawan.suryadi',
    picture: 'short',
    firstname: 'Wawan',
    lastname: 'Suryadi',
  },
  {
    id: 44,
    username: 'manycourses',
    picture: 'short',
    firstname: 'Yohanes',
    lastname: 'Manalu',
  },
];

/**
 * Hashed here and not in seedPeople, so that another call doesn't repeat the work. Both walk the
 * same list, so the lookup below finds a hash for each person.
 */
const passwords = new Map(people.map(({ username }) => [username, hashPassword(username)]));

/**
 * The ids made from the list of names run from 20 to 37 and the next fixed one is 40, so two more
 * names fit before ids collide.
 */
export function seedPeople(now: number): Person[] {
  // The defaults come first and the entry last, so that the entry wins: 'nomail' keeps its empty
  // address, 'suspended' its status. A key that is present but undefined would win as well. The
  // last visit is spread over the past five days by id: id 2 gives 2 * 7919 = 15838 seconds, under
  // four and a half hours ago, and id 44 gives 348436, about four days. The deep clone keeps
  // nested descriptions and preferences apart between calls.
  return people.map((person) => ({
    email: `${person.username}@sma-nusantara.example`,
    password: passwords.get(person.username)!,
    status: 'active',
    city: 'Jakarta',
    country: 'ID',
    preferences: {},
    firstaccess: now - 300 * day,
    lastaccess: now - ((person.id * 7919) % (5 * day)),
    ...structuredClone(person),
  }));
}
