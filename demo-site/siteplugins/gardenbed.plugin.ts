/*
 * Adds a field to profiles that tells which of six garden beds a person looks after. The seed
 * registers the field with its answers, and the markup shows the number in words and as a row of
 * squares.
 */
import { pluginFieldsOf } from '../core/profile-fields.ts';
import { plugin } from './plugin.ts';

/** A kind of field in profiles. The app shows its name; the markup sees `field`, and shows `field.value`. */
export default plugin({
  component: 'profilefield_gardenbed',
  handlers: { field: { delegate: 'CoreUserProfileFieldDelegate', method: 'view' } },
  texts: {
    pluginname: { en: 'Garden bed', id: 'Bedeng' },
    bed: { en: 'Bed {{number}} of 6', id: 'Bedeng {{number}} dari 6' },
  },
  styles: `
    .profilefield_gardenbed .beds { display: inline-flex; gap: var(--space-1); margin-inline-start: var(--space-2) }
    .profilefield_gardenbed .beds span { width: 12px; height: 12px; border-radius: 2px; background: var(--line-strong) }
    .profilefield_gardenbed .beds .own { background: var(--success) }`,

  seed: (site) => {
    // `answers` goes from user id to value: user 4 has bed 2, and user 5 has bed 5.
    pluginFieldsOf(site).push({
      type: 'gardenbed',
      shortname: 'bed',
      name: { en: 'Looks after', id: 'Merawat' },
      answers: { 4: '2', 5: '5' },
    });

    return {};
  },

  methods: {
    // The beds are texts because the answers are, and `===` converts nothing: with numbers, no
    // square would be coloured.
    view: () => ({
      html: `
        {{ 'plugin.profilefield_gardenbed.bed' | translate: { number: field.value } }}
        <span class="beds" aria-hidden="true">
          @for (bed of ['1', '2', '3', '4', '5', '6']; track bed) {
            <span [class.own]="bed === field.value"></span>
          }
        </span>`,
    }),
  },
});
