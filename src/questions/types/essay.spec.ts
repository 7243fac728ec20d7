import { TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';

import { TestAccounts } from '@/testing/accounts';
import { CoreQuestionTextComponent } from '../question-text';
import { AddonQtypeEssayComponent } from './essay';

const SITE = 'https://school.example';

// No pictures here: the icons would look for them.
Object.assign(window, { Ionicons: { map: { get: () => 'data:image/svg+xml;utf8,<svg></svg>' } } });

function show(html: string) {
  const fixture = TestBed.createComponent(AddonQtypeEssayComponent);
  fixture.componentRef.setInput('question', { slot: 1, html });
  fixture.detectChanges();
  const answer = fixture.debugElement.queryAll(By.directive(CoreQuestionTextComponent)).at(-1)!;

  return { element: fixture.nativeElement as HTMLElement, answer };
}

it('shows the pictures of a text that can only be changed on the site, and leaves it as it is', async () => {
  await new TestAccounts().signIn(SITE, { uploadfiles: false });
  const draft = `${SITE}/draftfile/5/user/draft/7/sea.svg`;
  const file = `${SITE}/pluginfile/5/user/draft/7/sea.svg`;
  const { element, answer } = show(
    `<textarea name="answer" class="editor">&lt;img src="${draft}"&gt;</textarea>
    <div class="question-pictures"><a href="${file}">sea.svg</a></div>`,
  );

  expect(answer.componentInstance.text()).toBe(`<img src="${file}">`);
  expect(element.querySelector<HTMLInputElement>('[name=answer]')!.value).toBe(
    `<img src="${draft}">`,
  );
});

it('shows plain answers with their line breaks and blanks, and others without those of their markup', async () => {
  const code = '  while (ebb)\n    wait();';
  const spaceIn = async (format: string) => {
    const { answer } = show(`<div class="question-written ${format}">${code}</div>`);
    await vi.waitFor(() => expect(answer.nativeElement.textContent).toBe(code));
    return getComputedStyle(answer.nativeElement.parentElement).whiteSpace;
  };

  expect(await spaceIn('plain')).toBe('pre-wrap');
  expect(await spaceIn('editor')).not.toMatch(/^pre/);
});
