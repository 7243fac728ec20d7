import type { CoreReportBuilderCell } from '../../src/users/reports/report-builder.contract.ts';
import { fullName, type Person } from '../core/people.ts';
import type { DemoSite } from '../core/site.ts';
import type { Text } from '../core/text.ts';
import { coursesOf } from '../courses/data.ts';

const t = (en: string, id: string) => ({ en, id });
const day = 86_400;

export interface Report {
  id: number;
  name: Text;
  /** When it was changed last, in days before the site has started. */
  daysAgo: number;
  headers: Text[];
  rows(site: DemoSite): CoreReportBuilderCell[][];
  isRefused?: boolean;
  /** How many cells of a row phones show at first. */
  visible?: number;
}

const studentsOf = (site: DemoSite, courseid: number): Person[] =>
  coursesOf(site)
    .enrolments.filter((entry) => entry.courseid === courseid && entry.role === 'student')
    .map(({ userid }) => site.person(userid)!);

const profileLink = (site: DemoSite, person: Person) =>
  `<a href="${site.url}/user/view.php?id=${person.id}">${fullName(person)}</a>`;

const whoWasHere: Report = {
  id: 1,
  name: t(
    'Who learns <em>biology</em> & how often',
    'Siapa belajar <em>biologi</em> & seberapa sering',
  ),
  daysAgo: 1,
  visible: 2,
  headers: [
    t('Name', 'Nama'),
    t('E-mail', 'Email'),
    t('Days since the last visit', 'Hari sejak kunjungan terakhir'),
    t('Courses', 'Mata pelajaran'),
    t('Interests', 'Minat'),
  ],
  rows: (site) =>
    studentsOf(site, 2).map((person) => [
      profileLink(site, person),
      person.email,
      person.lastaccess ? Math.floor((site.now - person.lastaccess) / day) : null,
      coursesOf(site).enrolments.filter(({ userid }) => userid === person.id).length,
      person.interests ?? '',
    ]),
};

const others: Omit<Report, 'id'>[] = [
  {
    name: t('Courses without activities', 'Mata pelajaran tanpa aktivitas'),
    daysAgo: 2,
    headers: [t('Course', 'Mata pelajaran')],
    rows: () => [],
  },
  {
    name: t('Salaries', 'Gaji'),
    daysAgo: 3,
    headers: [],
    rows: () => [],
    isRefused: true,
  },
  // One for each month, as offices have them.
  ...Array.from({ length: 24 }, (_, month) => ({
    name: t(
      `New people, ${month + 1} ${month ? 'months' : 'month'} ago`,
      `Orang baru, ${month + 1} bulan lalu`,
    ),
    daysAgo: 10 + month * 30,
    headers: [t('Name', 'Nama'), t('City', 'Kota')],
    rows: (site: DemoSite) =>
      site.state.people
        .filter(({ id }) => id % 24 === month)
        .map((person) => [profileLink(site, person), person.city ?? '']),
  })),
  {
    name: t('From the letter box', 'Dari kotak saran'),
    daysAgo: 4000,
    headers: [t('Name', 'Nama'), t('Suggestion', 'Usulan'), t('Class', 'Kelas')],
    // Some sign with nothing, and one has read too many forms.
    rows: () => [
      ['', 'A clock in the yard', '8B'],
      ['Lia Marlina', 'Keterlambatanpengembalianbukuperpustakaanpadaharipasaran', '9A'],
      ['Ketidakseimbanganpertanggungjawabanmasyarakatsekolahmenengahpertama', 'More chalk', '7C'],
    ],
  },
];

export const reports: Report[] = [
  whoWasHere,
  ...others.map((report, index) => ({ ...report, id: index + 2 })),
];
