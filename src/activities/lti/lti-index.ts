import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseActivityComponent } from '@/course/module/activity';
import { CoreCourseResourceComponentBase } from '@/course/module/resource-base';
import { AddonModLtiHelper } from './lti-helper';
import { AddonModLti } from './lti-service';

/** An external tool: what it is, and the way there. */
@Component({
  selector: 'addon-mod-lti-index',
  template: `
    <core-course-activity [activity]="this">
      <div>
        <p>{{ 'addon.mod_lti.opensoutside' | translate }}</p>
        <div class="core-form-buttons">
          <ion-button (click)="launch()">
            <ion-icon slot="start" name="fas-up-right-from-square" aria-hidden="true" />
            {{ 'addon.mod_lti.launchactivity' | translate }}
          </ion-button>
        </div>
      </div>
    </core-course-activity>
  `,
  styles: `
    p {
      margin: 0 0 var(--space-4);
      color: var(--text-quiet);
    }
  `,
  imports: [CoreCourseActivityComponent, IonButton, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModLtiIndexComponent extends CoreCourseResourceComponentBase {
  readonly provider = AddonModLti;

  /** The site hears of it when the tool is opened. */
  protected override checkCompletionAfterLog = false;

  private intro?: string;

  override get description(): string | undefined {
    return this.intro;
  }

  protected async fetchContent(): Promise<void> {
    const tool = await AddonModLti.getLti(this.courseId(), this.componentId);
    this.intro = tool.intro;
    this.dataRetrieved.emit(tool);
  }

  protected async launch(): Promise<void> {
    this.analyticsLogEvent('mod_lti_view_lti');
    await AddonModLtiHelper.getDataAndLaunch(this.courseId(), this.module());
  }
}
