/*
 * Lints short pieces of code under chosen paths and compares the ids of the rules that speak up.
 * The rows of `FAULTS` become a test each, and the tests after them hold code that must give an
 * empty list. They share one linter and go through `findings`, which hands the code over as text,
 * so the paths needn't exist.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';

import { ESLint } from 'eslint';

const eslint = new ESLint({
  // Types take long, and these rules need none.
  overrideConfig: [{ files: ['**/*.ts'], languageOptions: { parserOptions: { project: null } } }],
  // The pieces use names that they never declare, so rules from elsewhere would only add noise to
  // the lists.
  ruleFilter: ({ ruleId }) => ruleId.startsWith('tavrek/'),
});

const EAGER = 'changeDetection: ChangeDetectionStrategy.Eager';
/**
 * `JSON.stringify` escapes the quotes in a template. `more` is OnPush unless a test is about
 * change detection, so that other rows don't set off a second rule.
 */
const component = (template: string, more = 'changeDetection: ChangeDetectionStrategy.OnPush') =>
  `import { Component } from '@angular/core'; @Component({ template: ${JSON.stringify(template)}, ${more} }) export class Some {}`;

const inItem = (template: string) => component(`<core-item>${template}</core-item>`);

/**
 * The path matters as much as the code: "users" and "activities" both stand on floor 6 of
 * `FLOORS`, so neither may import the other, and "nowhere" has no floor at all. The row for
 * "circles" leans on the project's real files, since the rule follows their imports from `sites`
 * back to `logger`.
 */
const FAULTS: [rule: string, file: string, code: string][] = [
  ['layers', 'src/services/sites/a.ts', "import { Some } from '@/login/some';"],
  ['layers', 'src/platform/a.ts', "import type { Some } from '../services/some';"],
  ['layers', 'src/ui/a.ts', "export const load = () => import('@/course/some');"],
  ['layers', 'src/mainmenu/a.ts', "import type { Some } from '@/blocks/some';"],
  ['layers', 'src/users/a.ts', "import { Some } from '@/activities/some';"],
  ['layers', 'src/nowhere/a.ts', "import { Some } from '@/services/some';"],
  ['layers', 'src/login/a.ts', "import { site } from '../../demo-site/site';"],
  ['layers', 'demo-site/a.ts', "import type { Some } from '../src/services/some.ts';"],
  ['circles', 'src/services/util/logger.ts', "import { CoreSites } from '@/services/sites/sites';"],
  ['bound-sql', 'src/course/a.ts', 'db.select(`select * from notes where id = ${id}`);'],
  ['bound-sql', 'src/course/a.ts', "db.execute('delete from notes where id = ' + id);"],
  ['raw-markup', 'src/course/a.ts', 'element.innerHTML = text;'],
  ['raw-markup', 'src/course/a.ts', 'sanitizer.bypassSecurityTrustHtml(text);'],
  ['raw-markup-in-template', 'src/ui/a.ts', component('<p [innerHTML]="text"></p>')],
  ['item-places', 'src/ui/a.ts', inItem('@if (a) { @if (b) { <p end></p> } }')],
  ['item-places', 'src/ui/a.ts', inItem('@if (a) { <p after></p> <p></p> }')],
  ['translated', 'src/ui/a.ts', component('<p>Hello {{ name }}</p>')],
  ['translated', 'src/ui/a.ts', component('<input placeholder="Your name" />')],
  ['known-texts', 'src/ui/a.ts', component("{{ 'core.nosuchtext' | translate }}")],
  ['known-texts', 'src/ui/a.ts', "Translate.instant('core.nosuchtext');"],
  ['change-detection', 'src/ui/a.ts', component('', "selector: 'core-some'")],
  ['eager', 'src/ui/a.ts', component('', EAGER)],
];

for (const [rule, file, code] of FAULTS) {
  test(`"${rule}" finds ${code}`, async () => {
    // The whole list is compared, so a second finding fails the test too, even one by the same
    // rule.
    assert.deepEqual(await findings(file, code), [`tavrek/${rule}`]);
  });
}

test('Components may be Eager that say why, or stand on others', async () => {
  // The line break after the comment keeps the setting itself from becoming part of it.
  const explained = component('', `\n// The handlers change their records.\n${EAGER}`);
  // The rule's selector asks for `superClass=null`, which a class with a base doesn't match.
  const standing = component('', EAGER).replace('class Some', 'class Some extends Base');

  assert.deepEqual(await findings('src/ui/a.ts', explained), []);
  assert.deepEqual(await findings('src/ui/a.ts', standing), []);
});

test('Sound code passes', async () => {
  // `\${TABLE}` is escaped to reach the linter as it stands, while the calls below are filled in
  // here.
  const code = `
    import { CoreSites } from '@/services/sites/sites';
    db.select('select * from notes where id = ?', [id]);
    db.select(\`select * from \${TABLE} where id = ?\`, [id]);
    ${inItem('<p below></p> @if (a && b) { <p end></p> } @else { <b end></b> }')}
    ${component('<p [title]="\'core.yes\' | translate">{{ name }}: 5</p>')}`;

  assert.deepEqual(await findings('src/course/a.ts', code), []);
  // The same assignment is a fault in `src/course`, as a row above shows.
  assert.deepEqual(await findings('src/ui/format-text/a.ts', 'element.innerHTML = text;'), []);
});

async function findings(filePath: string, code: string): Promise<(string | null)[]> {
  const [{ messages }] = await eslint.lintText(code, { filePath });
  // A syntax error has no rule id, so its message takes the place and shows up in the failed
  // comparison.
  return messages.map(({ ruleId, message }) => ruleId ?? message);
}
