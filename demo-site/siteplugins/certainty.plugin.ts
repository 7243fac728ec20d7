/*
 * Asks people how sure they are of an answer and lets that change the marks. The entry in
 * `behaviours` works on the quiz's side: it supplies a hidden input and weighs the fraction. The
 * markup for the app offers two radio buttons instead. Both use the prefix followed by
 * '-certainty' as the name, so they meet in the same answer.
 */
import { html } from '../core/html.ts';
import { behaviours } from '../quizzes/plugins.ts';
import { plugin } from './plugin.ts';

behaviours['certainty'] = {
  markup: ({ prefix, answers }) =>
    html`<input type="hidden" name="${prefix}-certainty" value="${answers['-certainty'] ?? ''}" />`,
  // Just the exact answer 'guess' halves the fraction, so 1 becomes 0.5. With 'sure', or before
  // anything is chosen, it stays as it was.
  weigh: (fraction, answers) => (answers['-certainty'] === 'guess' ? fraction / 2 : fraction),
};

/** A behaviour: its markup stands below each question of the quiz, and sees what that of a type of question sees. */
export default plugin({
  component: 'qbehaviour_certainty',
  handlers: { behaviour: { delegate: 'CoreQuestionBehaviourDelegate', method: 'view' } },
  texts: {
    pluginname: { en: 'With certainty', id: 'Dengan keyakinan' },
    ask: {
      en: 'How sure are you? A guess counts half.',
      id: 'Seberapa yakin Anda? Tebakan bernilai setengah.',
    },
    sure: { en: 'I know it', id: 'Saya tahu' },
    guess: { en: 'I’m guessing', id: 'Saya menebak' },
  },
  styles: `
    .qbehaviour_certainty fieldset { margin: 0; padding: 0; border: 0 }
    .qbehaviour_certainty legend { padding: 0; color: var(--text-quiet); font-size: var(--text-small) }
    .qbehaviour_certainty label { display: inline-flex; align-items: center; gap: var(--space-2);
      min-height: var(--target); margin-inline-end: var(--space-6) }
    .qbehaviour_certainty input { width: 22px; height: 22px; margin: 0; accent-color: var(--primary) }`,

  methods: {
    // The levels double as keys of the texts above, so a new level needs a text of the same name.
    view: () => ({
      html: `
        <fieldset [disabled]="review">
          <legend>{{ 'plugin.qbehaviour_certainty.ask' | translate }}</legend>
          @for (level of ['sure', 'guess']; track level) {
            <label>
              <input type="radio" [name]="prefix + '-certainty'" [value]="level"
                [checked]="answers['-certainty'] === level" />
              {{ 'plugin.qbehaviour_certainty.' + level | translate }}
            </label>
          }
        </fieldset>`,
    }),
  },
});
