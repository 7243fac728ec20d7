/*
 * Adds two yes-or-no points to the feedback on an assignment. The entry in `ownKinds` gives the
 * blank value and checks what comes in, and the markup edits or shows the same two keys. These
 * keys also name the texts, so all three places have to agree.
 */
import { ownKinds } from '../assigns/plugins.ts';
import { refuse } from '../core/refusal.ts';
import { plugin } from './plugin.ts';

ownKinds['checklist'] = {
  blank: { regular: false, explained: false },
  // Builds a new object from the two booleans, so other keys that were sent are dropped. A text
  // such as 'true' is refused and not converted.
  take: ({ regular, explained }) =>
    typeof regular === 'boolean' && typeof explained === 'boolean'
      ? { regular, explained }
      : refuse('invalidparameter'),
};

/** A part of the feedback, which goes to the site with the grade. Its markup sees what that of `heights` sees. */
export default plugin({
  component: 'assignfeedback_checklist',
  handlers: { feedback: { delegate: 'AddonModAssignFeedbackDelegate', method: 'view' } },
  texts: {
    pluginname: { en: 'Checklist', id: 'Daftar periksa' },
    regular: { en: 'Measured each week', id: 'Diukur setiap minggu' },
    explained: { en: 'Says why it grew so', id: 'Menjelaskan sebab pertumbuhannya' },
  },
  styles: `
    .assignfeedback_checklist ion-checkbox { display: flex; min-height: var(--target) }
    .assignfeedback_checklist p { margin: 0 }`,

  methods: {
    view: () => ({
      html: `
        @for (point of ['regular', 'explained']; track point) {
          @let name = 'plugin.assignfeedback_checklist.' + point | translate;
          @if (edit) {
            <ion-checkbox labelPlacement="end" justify="start" [(ngModel)]="value[point]">{{ name }}</ion-checkbox>
          } @else {
            <p>{{ name }}: <strong>{{ (value[point] ? 'core.yes' : 'core.no') | translate }}</strong></p>
          }
        }`,
    }),
  },
});
