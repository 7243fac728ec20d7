import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { CoreDynamicComponent } from '../dynamic-component/dynamic-component';
import { CoreSafeTemplateComponent } from './safe-template';

@Component({
  selector: 'test-part',
  template: '<button (click)="pressed.emit(name())">{{ name() }}{{ extra }}</button>',
  changeDetection: ChangeDetectionStrategy.Eager,
})
class PartComponent {
  readonly name = input('');
  readonly pressed = output<string>();
  extra = '';
}

it('puts texts and components into a template, of which nothing runs', async () => {
  const fixture = TestBed.createComponent(CoreSafeTemplateComponent);
  const element: HTMLElement = fixture.nativeElement;
  const pressed: string[] = [];
  fixture.componentRef.setInput(
    'text',
    `<p title="[[Name]]">[[Name]]: [[Part]]</p><a href="[[Link]]">x</a><script>harm()</script>
    <img src="x" onerror="harm()">[[Photo]]<i title="[[Photo]]"></i><span data-template-part="[[Part]]"></span>`,
  );
  fixture.componentRef.setInput('parts', {
    '[[Name]]': '<b onclick="harm()">Siti</b> [[Part]]',
    '[[Link]]': 'javascript:harm()',
    '[[Photo]]': { src: 'https://school.example/a.png', alt: '" onerror="harm()' },
    '[[Part]]': {
      component: PartComponent,
      data: { name: 'go', pressed: (x: string) => pressed.push(x) },
    },
  });
  const rendered = new Promise<void>((resolve) =>
    fixture.componentInstance.afterRender.subscribe(resolve),
  );
  fixture.detectChanges();
  await rendered;

  expect(element.querySelector('p')!.textContent).toBe('<b onclick="harm()">Siti</b> [[Part]]: go');
  expect(element.querySelectorAll('test-part')).toHaveLength(1);
  expect(element.querySelector('script, b, [onerror], [href^=javascript]')).toBeNull();
  expect(element.querySelector<HTMLImageElement>('[src$="a.png"]')!.alt).toContain('harm()');
  expect(element.querySelector('i')!.title).toBe('https://school.example/a.png');
  element.querySelector('button')!.click();
  expect(pressed).toEqual(['go']);
});

it.each([
  ['a table', '<table><tbody>', '<tr><td>[[Part]]</td></tr>', '</tbody></table>', 'tr', true],
  [
    'rows in a box',
    '<h2>All</h2><div>',
    '\n<p>[[Part]]</p>',
    '</div><h3>End</h3>',
    'div > p',
    true,
  ],
  ['bare words', '<p>', '[[Part]] <br>', '</p>', 'test-part', false],
  ['what is never closed', '<div>', '<section>[[Part]]', '</div>', 'section', false],
])('shows the first items of a long list, then the others: %s', async (...template) => {
  const [, before, item, after, selector, staysInPlace] = template;
  const fixture = TestBed.createComponent(CoreSafeTemplateComponent);
  const element: HTMLElement = fixture.nativeElement;
  const find = () => [...element.querySelectorAll<HTMLElement>(selector)];
  const names = Array.from({ length: 40 }, (_, index) => `[[${index}]]`);
  const items = names.map((name) => item.replace('[[Part]]', name));
  fixture.componentRef.setInput('text', { before, items, after });
  fixture.componentRef.setInput(
    'parts',
    Object.fromEntries(names.map((name) => [name, { component: PartComponent, data: { name } }])),
  );
  const rendered = new Promise<void>((resolve) =>
    fixture.componentInstance.afterRender.subscribe(resolve),
  );
  fixture.detectChanges();
  await rendered;

  const first = find();
  expect(first.length).toBeLessThan(names.length);
  await vi.waitFor(() => expect(find()).toHaveLength(names.length));
  await vi.waitFor(() => {
    const texts = [...element.querySelectorAll('test-part')].map((part) => part.textContent);
    expect(texts).toEqual(names);
  });
  expect(find()[0] === first[0]).toBe(staysInPlace);
});

it('feeds a component from a record that changes in place, or says what shows instead', () => {
  @Component({
    template: `<core-dynamic-component [component]="part" [data]="data">–</core-dynamic-component>`,
    imports: [CoreDynamicComponent],
    changeDetection: ChangeDetectionStrategy.Eager,
  })
  class PageComponent {
    part: typeof PartComponent | null = PartComponent;
    data = { name: 'one', extra: '!' };
  }
  const fixture = TestBed.createComponent(PageComponent);
  const shown = () => {
    fixture.changeDetectorRef.markForCheck();
    fixture.detectChanges();
    return fixture.nativeElement.textContent.trim();
  };
  expect(shown()).toBe('one!');

  fixture.componentInstance.data.name = 'two';
  expect(shown()).toBe('two!');

  fixture.componentInstance.part = null;
  expect(shown()).toBe('–');
});
