import { CorePopovers } from '@/services/dialogs/popovers';
import { Translate } from '@/services/lang/translate';
import type { CoreReminderChoice, CoreReminderChoiceInputs } from './set-reminder-menu';

/** Asks beside what was tapped how long before a date somebody wants to be reminded. Answers nothing when they change their mind. */
export async function chooseReminder(
  event: Event,
  inputs: CoreReminderChoiceInputs,
): Promise<CoreReminderChoice | undefined> {
  const { CoreRemindersSetReminderMenuComponent } = await import('./set-reminder-menu');

  return CorePopovers.open<CoreReminderChoice>({
    component: CoreRemindersSetReminderMenuComponent,
    componentProps: { ...inputs },
    event,
    label: Translate.instant('core.reminders.setareminder'),
  });
}
