/*
 * Adds ordering questions on both sides: an entry in `questionTypes` that writes, judges and
 * solves them, and a plug-in that lets people reorder the steps in the app. The two share one
 * format, a list of places in the mixed order, which travels in the hidden field `answer`. The
 * seed puts a quiz with such a question into the garden.
 */
import { html } from '../core/html.ts';
import type { Text } from '../core/text.ts';
import { addModule } from '../courses/data.ts';
import quizzes from '../quizzes/index.ts';
import { questionTypes } from '../quizzes/plugins.ts';
import { GARDEN, gardenOf, gardenSections } from './courses.ts';
import { plugin } from './plugin.ts';

/** The options stand in the right order. People see them mixed, and answer with their places there, as in "2,0,1". */
const mixed = (options: Text[]) => [
  ...options.filter((_, index) => index % 2),
  ...options.filter((_, index) => !(index % 2)).reverse(),
];

// The key is what a question names as its `plugin`. Importing this module is what sets the entry.
questionTypes['ordering'] = {
  markup: (options, { prefix, answers, isJudged }, say) =>
    html`<ol class="${isJudged ? 'judged' : ''}">
        ${mixed(options).map((option) => html`<li>${say(option)}</li>`)}
      </ol>
      <input type="hidden" name="${prefix}answer" value="${answers['answer'] ?? ''}" />`,
  // With four options A, B, C, D, `mixed` gives B, D, C, A, so "3,0,2,1" is the answer that earns
  // 1. The answer "0,1,2,3" has only C at its own index and earns 0.25. No answer gives an empty
  // list and earns 0.
  judge: (options, { answer }) => {
    const given = answer ? answer.split(',').map((place) => mixed(options)[Number(place)]) : [];

    // `mixed` passes the same option values on without copying them, so `===` finds them again.
    // Two options that are equal plain strings would count as the same.
    return options.filter((option, index) => option === given[index]).length / options.length;
  },
  solution: (options) => options,
};

/**
 * A type of question. Its method is called once, at the start; `componentInit` runs for each question that shows. The view
 * has `question`, `review`, the site's `markup` of the question as elements, the `prefix` of its fields, and the `answers`
 * given so far. Its named fields are the answer, which the app keeps and sends.
 */
export default plugin({
  component: 'qtype_ordering',
  handlers: { question: { delegate: 'CoreQuestionDelegate', method: 'view' } },
  texts: {
    pluginname: { en: 'Ordering', id: 'Mengurutkan' },
    up: { en: 'Move up: {{step}}', id: 'Naikkan: {{step}}' },
    down: { en: 'Move down: {{step}}', id: 'Turunkan: {{step}}' },
  },
  styles: `
    .qtype_ordering ol { margin: var(--space-2) 0 0; padding: 0 }
    .qtype_ordering li { display: flex; align-items: center; min-height: var(--target); border-block-end: var(--hairline) }
    .qtype_ordering li span { flex: 1 }`,

  seed: (site) => {
    gardenOf(site);
    addModule(site, {
      id: 1190,
      instance: 90,
      course: GARDEN,
      section: gardenSections.learning,
      modname: 'quiz',
      name: { en: 'From seed to pod', id: 'Dari biji sampai polong' },
      grading: { grade: 10 },
    });
    // The quiz's `id` has to match the `instance` of the module above. `pledge` is the key under
    // which pledge.plugin.ts registers its rule.
    quizzes.of(site).quizzes.push({
      id: 90,
      behaviour: 'certainty',
      otherRules: ['pledge'],
      isOffline: true,
      autosaveperiod: 30,
      pages: [
        [
          {
            type: 'plugin',
            plugin: 'ordering',
            marks: 4,
            text: {
              en: '<p>In which order does a bean grow?</p>',
              id: '<p>Bagaimana urutan tumbuhnya kacang?</p>',
            },
            options: [
              { en: 'Root', id: 'Akar' },
              { en: 'Leaves', id: 'Daun' },
              { en: 'Flowers', id: 'Bunga' },
              { en: 'Pods', id: 'Polong' },
            ],
          },
          {
            type: 'truefalse',
            right: false,
            text: {
              en: '<p>A seed needs light to sprout.</p>',
              id: '<p>Biji butuh cahaya untuk berkecambah.</p>',
            },
          },
        ],
      ],
    });

    return {};
  },

  methods: {
    // The steps are read from the site's `li` elements, so they are in mixed order already and
    // their indexes are the places that `judge` expects. `move` takes a place out before it puts
    // it back: from 0,1,2,3 a step up for the second gives 1,0,2,3. `answer` stays empty until the
    // first move, while a saved one rebuilds `order`. A review, or a list with the class `judged`,
    // shows no buttons.
    view: () => ({
      javascript: `
        return {
          componentInit() {
            this.steps = [...this.markup.querySelectorAll('.question-answer li')].map((step) => step.textContent);
            this.isLocked = this.review || !!this.markup.querySelector('.judged');
            this.answer = this.answers.answer ?? '';
            this.order = this.answer ? this.answer.split(',').map(Number) : this.steps.map((_, place) => place);
            this.move = (from, to) => {
              this.order.splice(to, 0, ...this.order.splice(from, 1));
              this.answer = this.order.join();
            };
          },
        };`,
      html: `
        <core-format-text [text]="question.text" [component]="component" [componentId]="componentId" />
        <ol>
          @for (place of order; track place) {
            <li>
              <span>{{ $index + 1 }}. {{ steps[place] }}</span>
              @if (!isLocked) {
                <ion-button fill="clear" [disabled]="$first" (click)="move($index, $index - 1)"
                  [attr.aria-label]="'plugin.qtype_ordering.up' | translate: { step: steps[place] }">
                  <ion-icon slot="icon-only" name="fas-chevron-up" aria-hidden="true" />
                </ion-button>
                <ion-button fill="clear" [disabled]="$last" (click)="move($index, $index + 1)"
                  [attr.aria-label]="'plugin.qtype_ordering.down' | translate: { step: steps[place] }">
                  <ion-icon slot="icon-only" name="fas-chevron-down" aria-hidden="true" />
                </ion-button>
              }
            </li>
          }
        </ol>
        <input type="hidden" [name]="prefix + 'answer'" [value]="answer" />`,
    }),
  },
});
