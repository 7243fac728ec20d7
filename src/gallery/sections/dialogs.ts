import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreModals } from '@/services/dialogs/modals';
import { CorePopovers } from '@/services/dialogs/popovers';
import { CoreToasts, ToastDuration } from '@/services/dialogs/toasts';
import { CoreSiteError, CoreWSError } from '@/services/errors/errors';
import { CoreWait } from '@/services/util/wait';
import { GalleryMenuComponent, GalleryModalComponent, GallerySheetComponent } from './overlays';

type Example = [name: string, show: (event: Event) => unknown];

const LONG_TEXT = `<p>Your answers to <strong>Unit 4: Photosynthesis and respiration</strong> were saved on this device.</p>
<ul>${'<li>They are sent once the connection is back.</li>'.repeat(14)}</ul>`;

const debug = {
  code: 'dmlwriteexception',
  details: 'Error writing to database<br>Table: quiz_attempts',
};

/** Every kind of dialog, toast and overlay. The last answer is written below. */
@Component({
  selector: 'gallery-dialogs',
  template: `
    @for (group of groups; track group.title) {
      <h2>{{ group.title }}</h2>
      <p>
        @for (example of group.examples; track example) {
          <ion-button fill="outline" (click)="run(example, $event)">{{ example[0] }}</ion-button>
        }
      </p>
    }
    <p aria-live="polite" id="answer">{{ answer }}</p>
  `,
  styles: 'h2 { margin-block: var(--space-6) var(--space-2) }',
  imports: [IonButton],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryDialogsComponent {
  answer = '';

  readonly groups: { title: string; examples: Example[] }[] = [
    {
      title: 'Messages',
      examples: [
        [
          'Notice',
          () => CoreDomUtils.showAlertTranslated('core.success', 'core.datastoredoffline'),
        ],
        ['Long text', () => CoreDomUtils.showAlert('Saved on this device', LONG_TEXT)],
        [
          'Long word',
          () =>
            CoreDomUtils.showAlert(
              'Kraftfahrzeughaftpflichtversicherung'.repeat(3),
              `https://${'sekolah-menengah-'.repeat(9)}.example`,
            ),
        ],
        [
          'Another app',
          () =>
            CoreDomUtils.showDownloadAppNoticeModal(
              'SMA Nusantara needs a newer version of this app (4.6.0 or later). Update the app, then try again.',
              'https://example.com',
            ),
        ],
      ],
    },
    {
      title: 'Failures',
      examples: [
        ['No connection', () => CoreDomUtils.showErrorModal('core.networkerrormsg', true)],
        [
          'Refusal',
          () =>
            CoreDomUtils.showErrorModal(
              new CoreWSError({ message: 'The deadline for this assignment was yesterday.' }),
            ),
        ],
        ['With details', () => this.showWithDetails()],
        [
          'Unsafe markup',
          () =>
            CoreDomUtils.showErrorModal(
              '<img src="x" onerror="window.harm = 1"><a href="javascript:window.harm = 1">Read this</a>',
            ),
        ],
      ],
    },
    {
      title: 'Questions',
      examples: [
        ['Confirm', () => CoreDomUtils.showConfirm('Send this to the whole course?')],
        ['Delete', () => CoreDomUtils.showDeleteConfirm()],
        [
          'Long buttons',
          () =>
            CoreDomUtils.showConfirm(
              "Your account isn't confirmed yet.",
              'Confirm your e-mail address',
              'Send the confirmation e-mail again',
              'Go back to the list of sites',
            ),
        ],
        [
          'Boxes',
          () =>
            CoreDomUtils.showConfirm(
              'What should the message include?',
              'Send to the whole group',
              'Send',
              undefined,
              {
                inputs: [
                  box('Grades', 'grades', true),
                  box('Comments of your teacher and of the other members of the group', 'comments'),
                ],
              },
            ),
        ],
        [
          'Choices',
          () =>
            CoreDomUtils.showConfirm(
              'This event repeats every week.',
              'Delete event',
              'Delete',
              undefined,
              {
                isDestructive: true,
                inputs: [choice('Only this event', 1, true), choice('All events of the series', 2)],
              },
            ),
        ],
        [
          'Text',
          () =>
            CoreDomUtils.showPrompt(
              'Others will see it in the list of your files.',
              'New folder',
              'Name',
            ),
        ],
        [
          'Box',
          () =>
            CoreDomUtils.showPrompt(
              'You find the code on your profile page on the site.',
              'Where is the code?',
              "Don't show again",
              'checkbox',
              { okText: 'Next' },
            ),
        ],
        ['Long answer', () => this.askForFeedback()],
        ['Download', () => CoreDomUtils.confirmDownloadSize({ size: 734_003_200, total: true })],
        [
          'Timed',
          () =>
            CoreDomUtils.showAlertWithOptions({
              message: 'The app restarts in the new language.',
              buttons: [
                { text: 'Cancel', role: 'cancel' },
                { text: 'Change to English', cssClass: 'timed-button' },
              ],
            }),
        ],
      ],
    },
    {
      title: 'Toasts and work',
      examples: [
        [
          'Toast',
          () => CoreToasts.show({ message: 'core.copiedtoclipboard', translateMessage: true }),
        ],
        [
          'Toast with buttons',
          () =>
            CoreToasts.show({
              message: 'Do you like this app?',
              duration: ToastDuration.STICKY,
              buttons: ['Yes', 'No', 'Remind me later'],
            }),
        ],
        [
          'Warning toast',
          () =>
            CoreToasts.show({
              message: 'The time is over. You can still save what you have written.',
              duration: ToastDuration.STICKY,
              buttons: ['Close'],
              cssClass: 'core-danger-toast',
            }),
        ],
        ['Loading', () => this.load()],
        [
          'Failing work',
          () => CoreDomUtils.showOperationModals('core.sending', true, () => this.fail()),
        ],
      ],
    },
    {
      title: 'Components above the page',
      examples: [
        ['Popover', (event) => CorePopovers.open({ component: GalleryMenuComponent, event })],
        [
          'Modal',
          () =>
            CoreModals.openModal({
              component: GalleryModalComponent,
              componentProps: { title: 'Add a note' },
            }),
        ],
        [
          'Full screen',
          () =>
            CoreModals.openModal({
              component: GalleryModalComponent,
              componentProps: { title: 'Add a note' },
              cssClass: 'core-modal-fullscreen',
            }),
        ],
        [
          'Side panel',
          () =>
            CoreModals.openSideModal({
              component: GalleryModalComponent,
              componentProps: { title: 'Filters' },
            }),
        ],
        ['Sheet', () => CoreModals.openSheet(GallerySheetComponent)],
      ],
    },
  ];

  async run([name, show]: Example, event: Event): Promise<void> {
    this.answer = '';
    try {
      const answer = await show(event);
      this.answer = `${name}: ${typeof answer === 'object' && !Array.isArray(answer) ? 'shown' : JSON.stringify(answer)}`;
    } catch (error) {
      this.answer = `${name}: ${CoreDomUtils.isCanceledError(error) ? 'cancelled' : error}`;
    }
  }

  private async load(): Promise<void> {
    const loading = await CoreLoadings.show();
    await CoreWait.wait(3000);
    await loading.dismiss();
  }

  private async fail(): Promise<never> {
    await CoreWait.wait(1000);
    throw new CoreWSError({ message: 'The site is being updated. Try again in an hour.' });
  }

  private async showWithDetails(): Promise<void> {
    CoreDomUtils.setDebugDisplay(true);
    await CoreDomUtils.showErrorModal(
      new CoreSiteError({ message: "Your answers couldn't be saved.", debug }),
    );
    CoreDomUtils.setDebugDisplay(false);
  }

  /** The first try fails, and the text stays. */
  private askForFeedback(): Promise<string | undefined> {
    let tries = 0;

    return CoreDomUtils.showTextareaPrompt(
      'Thank you!',
      'What could be better?',
      [
        { text: 'Not today', role: 'cancel' },
        { text: 'Send', handler: () => (tries++ ? CoreWait.wait(200) : this.fail()) },
      ],
      'Your suggestions',
    );
  }
}

const box = (label: string, value: string, checked = false) => ({
  type: 'checkbox' as const,
  label,
  value,
  checked,
});
const choice = (label: string, value: number, checked = false) => ({
  type: 'radio' as const,
  label,
  value,
  checked,
});
