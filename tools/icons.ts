import { existsSync, globSync, readFileSync, writeFileSync } from 'node:fs';

import { iconPicture } from '../src/app/icons.ts';
import { config } from './config.ts';

/** The pictures of all icons that the sources name, as paths in the built app. A name without a picture is a problem. */
export function namedIcons(): { pictures: string[]; problems: string[] } {
  const prefixes = Object.values(config.iconsPrefixes)
    .flatMap((sets) => Object.values(sets))
    .flat();
  const ownIcon = new RegExp(`(?<![\\w./-])(?:${prefixes.join('|')})-[a-z0-9-]+(?![\\w.-])`, 'g');
  const pictures = new Set<string>();
  const problems: string[] = [];

  for (const file of globSync('src/**/*.{ts,html}')) {
    if (file.endsWith('.spec.ts')) {
      continue;
    }
    const source = readFileSync(file, 'utf8');
    for (const [name] of source.matchAll(ownIcon)) {
      const picture = iconPicture(name, config.iconsPrefixes);
      if (existsSync(sourceOf(picture))) {
        pictures.add(picture);
      } else {
        problems.push(`${file} names the icon "${name}", which has no picture`);
      }
    }
    // The names of the kit's own icons have no prefix, so only lines that speak of icons are searched for them.
    for (const line of source.match(/^.*icon.*$/gim) ?? []) {
      for (const [, name] of line.matchAll(/["']([a-z][a-z0-9-]+)["']/g)) {
        const picture = `assets/icons/ionicons/${name}.svg`;
        if (existsSync(sourceOf(picture))) {
          pictures.add(picture);
        }
      }
    }
  }

  return { pictures: [...pictures].sort(), problems };
}

/** All of these pictures in one file, by their paths: for browsers that haven't stored the app yet. */
export function writeIconSet(file: string, pictures: string[]): void {
  const read = (picture: string) => readFileSync(sourceOf(picture), 'utf8').trim();

  writeFileSync(file, JSON.stringify(Object.fromEntries(pictures.map((one) => [one, read(one)]))));
}

/** Where the build takes a picture from; see the assets in angular.json. */
function sourceOf(picture: string): string {
  return picture
    .replace('assets/icons/font-awesome/', 'node_modules/@fortawesome/fontawesome-free/svgs-full/')
    .replace('assets/icons/ionicons/', 'node_modules/ionicons/dist/svg/')
    .replace(/^assets/, 'public/assets');
}
