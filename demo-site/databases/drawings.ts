type Kind = 'plant' | 'fish' | 'bird' | 'insect' | 'other';

const bodies: Record<Kind, (color: string) => string> = {
  plant: (color) =>
    `<path d="M320 360V150" stroke="#5d4a2f" stroke-width="12" stroke-linecap="round"/>
     <g fill="${color}"><ellipse cx="320" cy="110" rx="38" ry="74"/><ellipse cx="248" cy="176" rx="34" ry="68" transform="rotate(-48 248 176)"/><ellipse cx="392" cy="176" rx="34" ry="68" transform="rotate(48 392 176)"/><ellipse cx="256" cy="262" rx="26" ry="56" transform="rotate(-66 256 262)"/><ellipse cx="384" cy="262" rx="26" ry="56" transform="rotate(66 384 262)"/></g>`,
  fish: (color) =>
    `<path d="M150 210l-70-60v120z" fill="${color}"/><ellipse cx="310" cy="210" rx="180" ry="82" fill="${color}"/>
     <path d="M270 132q50-58 110 6z" fill="${color}"/><circle cx="430" cy="190" r="13" fill="#fff"/><circle cx="433" cy="190" r="7" fill="#1d2b30"/>
     <path d="M380 160q-26 50 0 100" fill="none" stroke="#fff" stroke-width="5" opacity=".6"/>`,
  bird: (color) =>
    `<path d="M300 290l-16 84M340 290l12 84" stroke="#7a5a2b" stroke-width="8" stroke-linecap="round"/>
     <ellipse cx="310" cy="220" rx="130" ry="80" fill="${color}" transform="rotate(-14 310 220)"/><circle cx="430" cy="140" r="48" fill="${color}"/>
     <path d="M470 130l90 18-88 14z" fill="#d9952f"/><circle cx="442" cy="130" r="8" fill="#1d2b30"/><path d="M200 250L90 300l120-12z" fill="${color}"/>
     <path d="M250 210q70 70 140 6" fill="none" stroke="#fff" stroke-width="6" opacity=".6"/>`,
  insect: (color) =>
    `<g fill="#fff" opacity=".75"><ellipse cx="236" cy="160" rx="110" ry="34" transform="rotate(24 236 160)"/><ellipse cx="404" cy="160" rx="110" ry="34" transform="rotate(-24 404 160)"/></g>
     <rect x="302" y="130" width="36" height="200" rx="18" fill="${color}"/><circle cx="320" cy="112" r="30" fill="${color}"/>
     <path d="M302 200l-70 60M338 200l70 60M302 240l-60 70M338 240l60 70" stroke="${color}" stroke-width="7" stroke-linecap="round"/>`,
  other: (color) =>
    `<path d="M150 300q-90-10-90-70" fill="none" stroke="${color}" stroke-width="24" stroke-linecap="round"/><ellipse cx="300" cy="260" rx="170" ry="74" fill="${color}"/>
     <circle cx="480" cy="210" r="56" fill="${color}"/><circle cx="500" cy="196" r="8" fill="#1d2b30"/>
     <path d="M200 310v50M260 325v45M350 325v45M410 305v50" stroke="${color}" stroke-width="24" stroke-linecap="round"/>`,
};

const colors = ['#3f7d4e', '#2f6f8f', '#b5652f', '#6b5a9b', '#8a7a2b', '#a04a5a'];
const grounds = ['#dcecf3', '#e3f0dc', '#f3ead7', '#e9e4f2'];

/** A picture as somebody has painted it in their notebook. */
export const draw = (kind: Kind, index: number): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 640 420"><rect width="640" height="420" fill="${grounds[index % grounds.length]}"/>${bodies[kind](colors[index % colors.length])}</svg>`;
