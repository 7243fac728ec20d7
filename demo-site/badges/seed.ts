/*
 * Holds the badges of the demo site and who was given them. An award points to its badge by id,
 * and so do `related` and the address from `badgePicture`, so an id can't be changed in one place
 * alone. The three badges differ on purpose in course, duration and extras, and the awards include
 * one that has already run out.
 */
import { fileUrl } from '../core/files.ts';
import type { DemoSite } from '../core/site.ts';
import type { Text } from '../core/text.ts';

export interface Badge {
  id: number;
  name: Text;
  description: Text;
  /** Its colour, and what is drawn on it in a square of 100. */
  color: string;
  /**
   * The path data of an SVG, drawn as lines of width 6. It should stay within the ring, which has
   * a radius of 37 around the middle at 50, 50.
   */
  drawing: string;
  /** The whole site when absent. */
  course?: number;
  /** The seconds that it holds; for good when absent. */
  holds?: number;
  endorsed?: boolean;
  /**
   * Ids of other badges, each of which has to exist, as their names are looked up.
   */
  related?: number[];
  alignment?: { targetName: string; targetUrl: string }[];
}

export interface Award {
  badge: number;
  userid: number;
  /**
   * Finds a single award without its user, so no two awards may share one.
   */
  hash: string;
  /** In days before the site has started. */
  daysAgo: number;
}

const day = 86_400;

export const badges: Badge[] = [
  {
    id: 1,
    name: { en: 'Friend of the mangroves', id: 'Sahabat bakau' },
    description: {
      en: 'Has planted ten seedlings in Muara Angke, and looked after them for a term.',
      id: 'Menanam sepuluh bibit di Muara Angke dan merawatnya selama satu semester.',
    },
    color: '#2f7d4f',
    drawing:
      'M50 78V46M50 62c-14 0-20-10-20-20 14 0 20 10 20 20zM50 54c0-14 8-22 20-22 0 14-8 22-20 22z',
    course: 2,
    endorsed: true,
    related: [2],
    alignment: [
      { targetName: 'Life on land', targetUrl: 'https://goals.example/15' },
      { targetName: 'Life below water', targetUrl: 'https://goals.example/14' },
    ],
  },
  {
    id: 2,
    name: { en: 'First aid', id: 'Pertolongan pertama' },
    description: {
      en: 'Knows what to do until help comes.',
      id: 'Tahu apa yang harus dilakukan sampai bantuan datang.',
    },
    color: '#b3392f',
    drawing: 'M50 30v40M30 50h40',
    holds: 365 * day,
    related: [],
  },
  {
    id: 3,
    name: { en: 'Reader of the month', id: 'Pembaca bulan ini' },
    description: { en: 'Twelve books in four weeks.', id: 'Dua belas buku dalam empat minggu.' },
    color: '#3d4f9f',
    drawing: 'M50 36c-8-6-16-6-24-4v34c8-2 16-2 24 4 8-6 16-6 24-4V32c-8-2-16-2-24 4zM50 36v34',
    holds: 30 * day,
  },
];

/**
 * Listed by person, not by date; the call that lists them sorts by time.
 */
export const awards: Award[] = [
  { badge: 1, userid: 4, hash: '5f0c1b', daysAgo: 2 },
  { badge: 2, userid: 4, hash: 'a81e90', daysAgo: 100 },
  { badge: 3, userid: 4, hash: '03d7c2', daysAgo: 70 },
  { badge: 1, userid: 5, hash: '77be4d', daysAgo: 2 },
];

/**
 * Only builds the address. The picture comes from the `badges` entry under `files` in `index.ts`,
 * which finds the badge by `itemid`.
 */
export const badgePicture = (site: DemoSite, id: number) =>
  fileUrl(site, { contextid: 1, component: 'badges', area: 'badgeimage', itemid: id, path: 'f3' });
