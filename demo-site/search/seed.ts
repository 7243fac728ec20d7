import type { Text } from '../core/text.ts';

/** What Siti (4), Made (5) and Maria (6) have noted about the seedlings that they have planted, the newest first. */
export const fieldNotes: { id: number; userid: number; title: Text; text: Text }[] = Array.from(
  { length: 35 },
  (_, index) => {
    const week = 12 - Math.floor(index / 3);
    const height = 20 + week * 2 + (index % 3);
    return {
      id: index + 1,
      userid: 4 + (index % 3),
      title: {
        en: `Seedling ${(index % 3) + 1}, week ${week}`,
        id: `Semai ${(index % 3) + 1}, minggu ${week}`,
      },
      text: {
        en: `<p>The seedling has grown to ${height} cm and has ${4 + week} leaves.</p>`,
        id: `<p>Semai ini sudah setinggi ${height} cm dan berdaun ${4 + week}.</p>`,
      },
    };
  },
);
