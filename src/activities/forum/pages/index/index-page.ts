import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseModuleMainActivityPage } from '@/course/module/main-activity-page';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreDynamicComponent } from '@/ui/dynamic-component/dynamic-component';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { AddonModForumIndexComponent } from '../../components/index/forum-index';

/** A forum: its discussions and, on wide screens, the chosen one beside them. */
@Component({
  selector: 'page-addon-mod-forum-index',
  template: `
    <ion-header collapsible>
      <ion-toolbar>
        <ion-buttons slot="start">
          <ion-back-button [text]="'core.back' | translate" />
        </ion-buttons>
        <ion-title>
          <h1>
            <core-format-text
              [text]="title"
              contextLevel="module"
              [contextInstanceId]="module?.id"
              [courseId]="courseId"
            />
          </h1>
        </ion-title>
      </ion-toolbar>
    </ion-header>
    @if (module) {
      <core-dynamic-component [component]="mainComponent" [data]="data" />
    }
  `,
  styles: 'core-dynamic-component { display: contents }',
  imports: [
    CoreBackButton,
    CoreDynamicComponent,
    CoreFormatTextComponent,
    IonButtons,
    IonHeader,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModForumIndexPage extends CoreCourseModuleMainActivityPage<AddonModForumIndexComponent> {
  protected readonly mainComponent = AddonModForumIndexComponent;
}
