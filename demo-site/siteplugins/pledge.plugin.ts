/*
 * Guards quiz attempts with a signature: the plug-in's markup asks for a first name, and the rule
 * in `rules` refuses any other. The field name `pledgename` ties the two together, so it has to
 * change in both.
 */
import { refuse } from '../core/refusal.ts';
import { rules } from '../quizzes/plugins.ts';
import { plugin } from './plugin.ts';

rules['pledge'] = ({ pledgename = '' }, { user }) => {
  // Outer spaces and case don't count, so a name in capitals with a space after it still passes. A
  // missing field becomes an empty text and is compared like any other.
  if (pledgename.trim().toLowerCase() !== user.firstname.toLowerCase()) {
    refuse('wrongsignature', {
      en: 'Please sign with your own first name.',
      id: 'Tanda tangani dengan nama depan Anda sendiri.',
    });
  }
};

/** A rule for quizzes: its markup shows before an attempt starts. What `addField` has added goes to the site. */
export default plugin({
  component: 'quizaccess_pledge',
  handlers: { rule: { delegate: 'AddonModQuizAccessRuleDelegate', method: 'view' } },
  texts: {
    pluginname: { en: 'Pledge', id: 'Janji' },
    pledge: { en: 'I will answer by myself.', id: 'Saya akan menjawab sendiri.' },
    sign: { en: 'Sign with your first name', id: 'Tanda tangani dengan nama depan' },
  },

  methods: {
    view: () => ({
      javascript: `
        return {
          componentInit() {
            this.signature = this.addField('pledgename', { required: true });
          },
        };`,
      html: `
        <div class="stack">
          <p>{{ 'plugin.quizaccess_pledge.pledge' | translate }}</p>
          <ion-input fill="outline" labelPlacement="stacked" [formControl]="signature"
            [label]="'plugin.quizaccess_pledge.sign' | translate" />
        </div>
        <core-input-errors [control]="signature" />`,
    }),
  },
});
