/**
 * Draws the demo site's pictures as SVG text and keeps them in a table by file name. Each one is
 * wrapped in the same view box of 640 by 320, so all coordinates below are in that space. Shapes
 * are painted in the order they are written, later ones over earlier ones. The helpers have to
 * stand above the table, because it calls them while the module loads; after that the pictures are
 * finished strings.
 */
const svg = (body: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 640 320">${body}</svg>`;

/**
 * One curve 80 wide, then seven that each mirror the one before, so crests and troughs alternate
 * across 8 × 80 = 640, the full width. The path then runs down to 320 and back, which fills
 * everything below the line. Where two waves overlap, the one with the larger y has to come
 * second, or the other would cover it.
 */
const wave = (y: number, color: string) =>
  `<path d="M0 ${y}q40-16 80 0t80 0 80 0 80 0 80 0 80 0 80 0 80 0V320H0z" fill="${color}"/>`;

/**
 * The roots end at 224 in the tree's own coordinates, so moving it down by 250 - 224 × size puts
 * their tips at 250 whatever the size: at 1.25 it moves by -30, and -30 + 280 is 250 again. That
 * is below the first wave at 236, and since the waves are drawn after the trees, the tips end up
 * under water.
 */
const mangrove = (
  x: number,
  size: number,
) => `<g transform="translate(${x} ${250 - 224 * size}) scale(${size})">
  <path d="M0 170V96M0 168c-24 8-32 28-36 56M0 168c24 8 32 28 36 56M0 176c-8 12-12 28-12 48M0 176c8 12 12 28 12 48" fill="none" stroke="#6b4a33" stroke-width="7" stroke-linecap="round"/>
  <circle cy="72" r="38" fill="#2f7d4f"/><circle cx="-30" cy="92" r="26" fill="#3a9460"/><circle cx="30" cy="90" r="28" fill="#27693f"/>
</g>`;

/**
 * Bars are 50 wide and start 62 apart, which leaves gaps of 12. Each next bar starts 5 lower and
 * is 10 shorter, so all are centred on 155: the first runs from 90 to 220, the seventh from 120 to
 * 190. The two dots stay 14 inside the ends, so their numbers have to change along with those of
 * the bar.
 */
const bar = (index: number) =>
  `<rect x="${110 + index * 62}" y="${90 + index * 5}" width="50" height="${130 - index * 10}" rx="6" fill="#c9962f"/>
   <circle cx="${135 + index * 62}" cy="${104 + index * 5}" r="4" fill="#5a3a12"/>
   <circle cx="${135 + index * 62}" cy="${206 - index * 5}" r="4" fill="#5a3a12"/>`;

/**
 * The places of the seven bars. The last one ends at 532, still above the tray, whose top edge
 * runs from 70 to 570.
 */
const numbers = [0, 1, 2, 3, 4, 5, 6];

/** The pictures of courses and their texts, all drawn for this site. */
export const pictures: Record<string, string> = {
  'mangrove.svg': svg(
    `<rect width="640" height="320" fill="#dff0ea"/><circle cx="540" cy="70" r="34" fill="#f4b740"/>
     ${mangrove(150, 1)}${mangrove(330, 1.25)}${mangrove(500, 0.9)}${wave(236, '#2f6f8f')}${wave(268, '#245872')}`,
  ),
  'writing.svg': svg(
    `<rect width="640" height="320" fill="#f6ead2"/>
     <path d="M320 84c-60-26-130-26-190-8v160c60-18 130-18 190 8 60-26 130-26 190-8V76c-60-18-130-18-190 8z" fill="#fffdf7" stroke="#8a6d1d" stroke-width="6"/>
     <path d="M320 84v160M166 116q62-12 122 6M166 148q62-12 122 6M166 180q62-12 122 6M352 122q62-18 122-6M352 154q62-18 122-6" fill="none" stroke="#b9a36b" stroke-width="6" stroke-linecap="round"/>`,
  ),
  'dice.svg': svg(
    `<rect width="640" height="320" fill="#d9dcf2"/>
     <rect x="170" y="90" width="130" height="130" rx="22" fill="#fff" transform="rotate(-10 235 155)"/>
     <rect x="350" y="100" width="130" height="130" rx="22" fill="#3d4f9f" transform="rotate(12 415 165)"/>
     <g fill="#3d4f9f"><circle cx="200" cy="126" r="12"/><circle cx="235" cy="155" r="12"/><circle cx="270" cy="184" r="12"/></g>
     <g fill="#fff"><circle cx="388" cy="126" r="12"/><circle cx="452" cy="140" r="12"/><circle cx="378" cy="190" r="12"/><circle cx="442" cy="204" r="12"/></g>`,
  ),
  'gamelan.svg': svg(
    `<rect width="640" height="320" fill="#f3d1c8"/><path d="M70 236h500l-26 46H96z" fill="#7a2f1d"/>${numbers.map(bar).join('')}`,
  ),
  'camera.svg': svg(
    `<rect width="640" height="320" fill="#d5e8f2"/><rect x="190" y="100" width="260" height="150" rx="22" fill="#24313a"/>
     <path d="M270 100l18-28h64l18 28z" fill="#24313a"/><circle cx="320" cy="176" r="54" fill="#d5e8f2"/><circle cx="320" cy="176" r="38" fill="#2f6f8f"/><circle cx="306" cy="162" r="10" fill="#fff"/>`,
  ),
  'dragonfly.svg': svg(
    `<rect width="640" height="320" fill="#e3f0dc"/>${wave(270, '#7fb3c8')}
     <path d="M120 320V120M150 320V170M520 320V110" stroke="#4d7a3a" stroke-width="10" stroke-linecap="round"/>
     <g fill="#bfe0ea" stroke="#5f97a8" stroke-width="3"><ellipse cx="255" cy="112" rx="84" ry="17" transform="rotate(14 255 112)"/><ellipse cx="262" cy="160" rx="78" ry="17" transform="rotate(-12 262 160)"/><ellipse cx="425" cy="112" rx="84" ry="17" transform="rotate(-14 425 112)"/><ellipse cx="418" cy="160" rx="78" ry="17" transform="rotate(12 418 160)"/></g>
     <path d="M340 108v150" stroke="#b5532f" stroke-width="13" stroke-linecap="round"/><ellipse cx="340" cy="136" rx="17" ry="32" fill="#8f3d1f"/><circle cx="330" cy="92" r="13" fill="#24313a"/><circle cx="350" cy="92" r="13" fill="#24313a"/>`,
  ),
  'secchi.svg': svg(
    `<rect width="640" height="320" fill="#dcecf3"/>${wave(90, '#8fb6a0')}${wave(170, '#6d967f')}
     <path d="M320 0v190" stroke="#5a3a12" stroke-width="5"/>
     <ellipse cx="320" cy="206" rx="90" ry="30" fill="#fff"/><path d="M320 206V176A90 30 0 0 1 410 206zM320 206V236A90 30 0 0 1 230 206z" fill="#24313a"/>
     <g fill="#5a3a12"><rect x="310" y="24" width="20" height="8"/><rect x="310" y="64" width="20" height="8"/><rect x="310" y="104" width="20" height="8"/><rect x="310" y="144" width="20" height="8"/></g>`,
  ),
  'foodweb.svg': svg(
    `<rect width="640" height="320" fill="#fff"/>
     <g fill="none" stroke="#5c6b70" stroke-width="3"><path d="M150 230L250 170M150 230L390 230M290 150L400 90M430 210L450 110"/></g>
     <g font-family="system-ui, sans-serif" font-size="20" text-anchor="middle" fill="#fff">
     <rect x="60" y="210" width="150" height="44" rx="22" fill="#2f7d4f"/><text x="135" y="239">Rhizophora</text>
     <rect x="210" y="130" width="130" height="44" rx="22" fill="#b5532f"/><text x="275" y="159">Scylla</text>
     <rect x="360" y="210" width="150" height="44" rx="22" fill="#2f6f8f"/><text x="435" y="239">Chanos</text>
     <rect x="380" y="66" width="150" height="44" rx="22" fill="#3d4f9f"/><text x="455" y="95">Haliastur</text></g>`,
  ),
};
