import { ChangeDetectionStrategy, Component, Directive, input, OnInit } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { IonInput } from '@ionic/angular/ion-input';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreTimeHelper } from '@/services/time/time-helper';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreInputErrorsComponent } from '@/ui/form-controls/input-errors';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreShowPasswordComponent } from '@/ui/password/show-password';
import type { AddonModQuizAttemptRecord, AddonModQuizRecord } from '../quiz-service';

/** What each rule gets from the question before an attempt. */
@Directive()
abstract class PreflightRule {
  readonly rule = input<string>();
  readonly quiz = input.required<AddonModQuizRecord>();
  readonly attempt = input<AddonModQuizAttemptRecord>();
  readonly prefetch = input(false);
  readonly form = input.required<FormGroup>();
  readonly siteId = input<string>();
}

/** Asks for the password of a quiz. It is sent once, and kept nowhere. */
@Component({
  selector: 'addon-mod-quiz-access-password',
  template: `
    <p>{{ 'addon.mod_quiz.requirepasswordmessage' | translate }}</p>
    <ion-input
      type="password"
      autocomplete="off"
      fill="outline"
      labelPlacement="stacked"
      [label]="'addon.mod_quiz.quizpassword' | translate"
      [formControl]="control"
    >
      <core-show-password slot="end" />
    </ion-input>
    <core-input-errors [control]="control" />
  `,
  styles: 'p { margin: 0 0 var(--space-4) }',
  imports: [
    CoreInputErrorsComponent,
    IonInput,
    CoreShowPasswordComponent,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModQuizAccessPasswordComponent extends PreflightRule implements OnInit {
  protected readonly control = new FormControl('', {
    nonNullable: true,
    validators: Validators.required,
  });

  ngOnInit(): void {
    this.form().addControl('quizpassword', this.control);
  }
}

/** Tells how long an attempt may take. */
@Component({
  selector: 'addon-mod-quiz-access-time-limit',
  template: `
    <core-notice icon="fas-clock" kind="info">
      {{ 'addon.mod_quiz.confirmstart' | translate: { $a: time } }}
    </core-notice>
  `,
  imports: [CoreNoticeComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModQuizAccessTimeLimitComponent extends PreflightRule {
  protected get time(): string {
    return CoreTimeHelper.formatTime(this.quiz().timelimit ?? 0);
  }
}

/** Tells that the answers stay on this device for a while. */
@Component({
  selector: 'addon-mod-quiz-access-offline-attempts',
  template: `
    <core-notice icon="fas-mobile-screen" kind="info">
      {{ 'addon.mod_quiz.offlineattemptinfo' | translate }}
      @if (closes) {
        {{ 'addon.mod_quiz.hastoarriveby' | translate: { $a: closes } }}
      }
    </core-notice>
  `,
  imports: [CoreNoticeComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModQuizAccessOfflineAttemptsComponent extends PreflightRule {
  protected get closes(): string {
    const { timeclose } = this.quiz();

    return timeclose ? CoreTimeUtils.userDate(timeclose * 1000) : '';
  }
}
