import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseLeftOverComponent } from '@/course/module/left-over';
import { CoreSites } from '@/services/sites/sites';
import { toMarkup } from '@/services/text/typed-text';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import type { AddonMessagesMember } from '../messages.contract';
import * as actions from './member-actions';

type FooterState =
  'unable' | 'blocked' | 'requiresContact' | 'requestReceived' | 'requestSent' | 'message';

/** Below a conversation: the form to write with, or why that can't be and the way out. */
@Component({
  selector: 'addon-messages-discussion-footer',
  templateUrl: './discussion-footer.html',
  styles: `
    core-notice {
      max-width: var(--column-width);
      margin-inline: auto;
      padding: var(--space-3) var(--space-4);
    }
    p {
      margin: 0;
    }
  `,
  imports: [
    CoreCourseLeftOverComponent,
    CoreNoticeComponent,
    IonButton,
    NgTemplateOutlet,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonMessagesDiscussionFooterComponent {
  /** The other one of two people. */
  readonly member = input<AddonMessagesMember>();
  /** What somebody has written, and stands in the form. */
  readonly unsent = input('');

  /** Somebody gives that up. */
  readonly discarded = output();

  protected readonly actions = actions;
  protected readonly siteId = CoreSites.getCurrentSiteId();
  protected readonly unsentMarkup = computed(() => toMarkup(this.unsent()));
  protected readonly isRequestSent = computed(() => this.hasAsked(false));
  protected readonly state = computed((): FooterState => {
    const member = this.member();
    if (!member) {
      return 'message';
    }
    if (member.isblocked) {
      return 'blocked';
    }
    if (this.hasAsked(true)) {
      return 'requestReceived';
    }
    if (member.canmessage) {
      return 'message';
    }
    if (this.isRequestSent()) {
      return 'requestSent';
    }

    return member.requirescontact ? 'requiresContact' : 'unable';
  });

  /** Whether one of the two has asked the other to become a contact: that person or the user. */
  private hasAsked(isByMember: boolean): boolean {
    const { id, iscontact, contactrequests = [] } = this.member() ?? {};
    const people = [id, CoreSites.getCurrentSiteUserId()];
    const [from, to] = isByMember ? people : people.reverse();

    return (
      !iscontact &&
      contactrequests.some(
        ({ userid, requesteduserid }) => userid === from && requesteduserid === to,
      )
    );
  }
}
