/** How somebody's drawn portrait wears their hair. */
export type Portrait = 'short' | 'long' | 'scarf';

const backgrounds = ['#cfe5df', '#f6dfb4', '#d9dcf2', '#f3d1c8', '#d5e8f2', '#e3ddd0'];
const clothes = ['#0b6b5d', '#b5532f', '#3d4f9f', '#7a3b69', '#2f6f8f', '#8a6d1d'];
const skins = ['#c98d63', '#b97a50', '#dba57c', '#a5683f'];

/** The same id always gives the same face. */
export function drawPortrait(id: number, portrait: Portrait): string {
  const pick = (list: string[], shift: number) => list[(id * 7 + shift) % list.length];
  const skin = pick(skins, 1);
  const cloth = pick(clothes, 3);
  const hair = '#2b2220';
  const around = {
    short: `<path d="M33 44c-2-24 36-26 34 0l-4 2c-2-9-8-12-13-12s-11 3-13 12z" fill="${hair}"/>`,
    long: `<path d="M30 70c-4-20-2-42 20-42s24 22 20 42l-8-4V44c-8 0-16-2-19-6-2 3-4 5-5 8v20z" fill="${hair}"/>`,
    scarf: `<path fill-rule="evenodd" d="M28 78c-4-26-4-52 22-52s26 26 22 52zM50 35c-9 0-12 7-12 15s5 15 12 15 12-7 12-15-3-15-12-15z" fill="${cloth}"/>`,
  }[portrait];
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100">
  <rect width="100" height="100" fill="${pick(backgrounds, 0)}"/>
  <path d="M14 100c2-22 16-28 36-28s34 6 36 28z" fill="${cloth}"/>
  <rect x="43" y="60" width="14" height="17" rx="7" fill="${skin}"/>
  <ellipse cx="50" cy="49" rx="14" ry="17" fill="${skin}"/>
  <circle cx="44.5" cy="49" r="1.7" fill="${hair}"/><circle cx="55.5" cy="49" r="1.7" fill="${hair}"/>
  <path d="M44 57q6 5 12 0" fill="none" stroke="${hair}" stroke-width="1.6" stroke-linecap="round"/>
  ${around}
</svg>`;
}
