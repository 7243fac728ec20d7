import { globSync, readFileSync, writeFileSync } from 'node:fs';

/** A text in a built script, in any of the quotes. */
const TEXT = /'(?:[^'\\]|\\.)*'|"(?:[^"\\]|\\.)*"|`(?:[^`\\]|\\.)*`/.source;
const IOS_STYLES = new RegExp(
  `(?<=style\\(\\) *\\{ *return *\\{ *)ios: *(?:${TEXT}), *(?=md:)`,
  'g',
);

/** Each control of the kit has a second style sheet, for apps that look otherwise on some phones. This one never does. */
export function dropOtherLook(folder: string): void {
  for (const file of globSync(`${folder}/*.js`)) {
    const script = readFileSync(file, 'utf8');
    const rest = script.replace(IOS_STYLES, '');
    if (rest !== script) {
      writeFileSync(file, rest);
    }
  }
}
