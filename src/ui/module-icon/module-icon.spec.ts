import { TestBed } from '@angular/core/testing';

import { CoreFilepool } from '@/services/files/filepool';
import { TestAccounts } from '@/testing/accounts';
import { CoreModIconComponent } from './module-icon';

const SITE = 'https://school.example';
const themeIcon = (component: string, query = '') =>
  `${SITE}/theme/image.php/boost/${component}/1/monologo${query}`;

const forum = themeIcon('mod_forum');
const quiz = { modname: 'quiz', purpose: 'assessment' };

async function show(release: string | undefined, inputs: Record<string, unknown>) {
  const accounts = new TestAccounts();
  vi.spyOn(CoreFilepool, 'getSrcByUrl').mockImplementation(async (_, url) => url);
  if (release) {
    await accounts.signIn(SITE, { release });
  }
  const fixture = TestBed.createComponent(CoreModIconComponent);
  const element: HTMLElement = fixture.nativeElement;
  const update = async (changes: Record<string, unknown>) => {
    Object.entries(changes).forEach(([name, value]) => fixture.componentRef.setInput(name, value));
    fixture.detectChanges();
    await fixture.whenStable();
  };
  await update(inputs);

  return { element, update, source: () => element.querySelector('img')!.getAttribute('src') };
}

it.each<[string | undefined, Record<string, unknown>, string]>([
  [undefined, quiz, 'version_legacy'],
  ['3.11', { ...quiz, modicon: forum, isBranded: true }, 'version_legacy'],
  ['4.5', quiz, 'assessment colorize version_current'],
  ['4.5', { ...quiz, colorize: false }, 'assessment version_current'],
  ['4.5', { modicon: 'https://else.example/x.svg' }, 'branded colorize other version_current'],
  [
    '4.5',
    { modicon: 'https://else.example/x.svg', isBranded: false },
    'colorize other version_current',
  ],
  ['4.5', { modicon: themeIcon('core', '?filtericon=1') }, 'colorize other version_current'],
  // Early releases sent icons without saying that they want a tint.
  ['4.1.0', { modname: 'forum', modicon: forum }, 'colorize other version_40'],
  ['4.1.3', { modname: 'forum', modicon: forum }, 'branded colorize other version_40'],
  ['4.1.0', { modname: 'quiz', modicon: forum }, 'branded colorize other version_40'],
  ['4.0', { modname: 'bigbluebuttonbn', isBranded: false }, 'branded colorize other version_40'],
  ['4.0', { modname: 'lti', purpose: 'assessment' }, 'colorize content version_40'],
  ['4.0', { purpose: 'interactivecontent' }, 'colorize content version_40'],
])('on a site of release %s, %j looks as "%s"', async (release, inputs, classes) => {
  const { element } = await show(release, inputs);

  expect([...element.classList].sort().join(' ')).toBe(classes);
});

it('shows an icon that arrives late, and its own one for those that are lost', async () => {
  const { element, update, source } = await show('4.5', { modname: 'forum', modicon: undefined });
  expect(source()).toBe('assets/img/mod/forum.svg');

  await update({ modicon: 'https://else.example/forum.svg' });
  expect(source()).toBe('https://else.example/forum.svg');

  element.querySelector('img')!.dispatchEvent(new Event('error'));
  await update({ modname: 'unheard' });
  expect(source()).toBe('assets/img/mod/external-tool.svg');

  await update({ modicon: 'javascript:alert(1)' });
  expect(source()).toBe('assets/img/mod/external-tool.svg');
});
