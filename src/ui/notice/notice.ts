import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

/**
 * Something that people should know, beside an icon. Buttons inside it stand below the text, clear ones as
 * links, others over the whole width:
 * `<core-notice icon="fas-lock">Opens on Monday. <ion-button fill="clear">Remind me</ion-button></core-notice>`.
 */
@Component({
  selector: 'core-notice',
  template: `
    <ion-icon
      [name]="icon()"
      [attr.role]="iconLabel() ? 'img' : null"
      [attr.aria-label]="iconLabel()"
      [attr.aria-hidden]="!iconLabel()"
    />
    <div class="text"><ng-content /></div>
    <div class="buttons"><ng-content select="ion-button" /></div>
  `,
  styleUrl: './notice.scss',
  imports: [IonIcon],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class]': 'kind()' },
})
export class CoreNoticeComponent {
  readonly icon = input.required<string>();
  /** What the icon says, where the text doesn't. */
  readonly iconLabel = input<string>();
  /** "quiet" is a remark beside other things; the others have a background of their own. */
  readonly kind = input<'quiet' | 'info' | 'success' | 'warning' | 'danger'>('quiet');
}
