import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseActivityComponent } from '@/course/module/activity';
import { CoreCourseResourceComponentBase } from '@/course/module/resource-base';
import { CoreNetwork } from '@/platform/network';
import { CoreCourseLogHelper } from '@/services/course/log-helper';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { ADDON_MOD_CHAT_PAGE_NAME, AddonModChat } from './chat-service';
import type { AddonModChatRecord } from './chat.contract';

/** A chat: when the class meets there, the way in, and what was said before. */
@Component({
  selector: 'addon-mod-chat-index',
  template: `
    <core-course-activity [activity]="this">
      @if (chat?.chattime; as time) {
        <core-notice icon="fas-clock" kind="info">
          {{ 'addon.mod_chat.chattime' | translate }}
          <strong>{{ time * 1000 | coreFormatDate }}</strong>
        </core-notice>
      }
      <div class="core-form-buttons">
        <ion-button fill="outline" (click)="open('sessions')">
          {{ 'addon.mod_chat.viewreport' | translate }}
        </ion-button>
        @if (chat?.canchat) {
          <ion-button [disabled]="!isOnline()" (click)="open('live')">
            {{ 'addon.mod_chat.enterchat' | translate }}
          </ion-button>
        }
      </div>
      @if (!isOnline()) {
        <core-notice icon="fas-circle-info">
          {{ 'addon.mod_chat.mustbeonlinetosendmessages' | translate }}
        </core-notice>
      }
    </core-course-activity>
  `,
  imports: [
    CoreCourseActivityComponent,
    CoreFormatDatePipe,
    CoreNoticeComponent,
    IonButton,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModChatIndexComponent extends CoreCourseResourceComponentBase {
  readonly provider = AddonModChat;

  protected override readonly isLive = true;
  protected readonly isOnline = CoreNetwork.online;
  protected chat?: AddonModChatRecord;

  private readonly siteId = CoreSites.getCurrentSiteId();

  protected async open(page: 'live' | 'sessions'): Promise<void> {
    const path = `${ADDON_MOD_CHAT_PAGE_NAME}/${this.courseId()}/${this.componentId}/${page}`;
    await CoreNavigator.navigateToSitePath(path, { siteId: this.siteId });
  }

  protected async fetchContent(
    _refresh?: boolean,
    readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<void> {
    const { siteId } = this;
    this.chat = await AddonModChat.getChat(this.componentId, { siteId, readingStrategy });
    this.dataRetrieved.emit(this.chat);
  }

  protected override async logActivity(): Promise<void> {
    const options = { courseId: this.courseId(), siteId: this.siteId };
    this.analyticsLogEvent('mod_chat_view_chat');
    await CoreCourseLogHelper.log('mod_chat_view_chat', { chatid: this.chat!.id }, options);
  }
}
