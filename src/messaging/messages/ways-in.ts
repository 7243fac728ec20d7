import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import {
  type CoreContentLinksActionData,
  CoreContentLinksHandlerBase,
} from '@/services/delegates/links/link-handler';
import type {
  CorePushNotificationsClickHandler,
  CorePushNotificationsNotificationData,
} from '@/services/delegates/push-notifications-delegate';
import {
  CoreUserDelegateContext,
  type CoreUserProfileDisplayData,
  type CoreUserProfileHandler,
  CoreUserProfileHandlerType,
} from '@/services/delegates/user-delegate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import type { CoreUserProfileRecord } from '@/services/user/user.contract';
import { CoreUtils } from '@/services/util/utils';

const FEATURE = 'CoreMainMenuDelegate_AddonMessages';

/** Opens the conversation with somebody, or all conversations, in the tab of the messages. */
function openMessages(userId: number, siteId?: string): Promise<boolean> {
  const path = userId ? `/messages/discussion/user/${userId}` : '/messages';

  return CoreNavigator.navigateToSitePath(path, { siteId, preferCurrentTab: false });
}

/** Leads from somebody's profile to their conversation. */
@Injectable({ providedIn: 'root' })
export class AddonMessagesSendMessageUserHandlerService implements CoreUserProfileHandler {
  readonly name = 'AddonMessages:sendMessage';
  readonly priority = 1000;
  readonly type = CoreUserProfileHandlerType.BUTTON;

  async isEnabled(): Promise<boolean> {
    return CoreSites.getRequiredCurrentSite().canUseAdvancedFeature('messaging');
  }

  async isEnabledForContext(context: CoreUserDelegateContext): Promise<boolean> {
    return context !== CoreUserDelegateContext.USER_MENU;
  }

  async isEnabledForUser({ id }: CoreUserProfileRecord): Promise<boolean> {
    return id !== CoreSites.getCurrentSiteUserId();
  }

  getDisplayData(): CoreUserProfileDisplayData {
    return {
      icon: 'fas-paper-plane',
      title: 'addon.messages.message',
      class: 'addon-messages-send-message-handler',
      action: (event, { id }) => {
        event.preventDefault();
        event.stopPropagation();
        // In the tab shown, so that the way back leads to the profile.
        void CoreNavigator.navigateToSitePath(`/messages/discussion/user/${id}`, {
          params: { showKeyboard: true },
        });
      },
    };
  }
}

export const AddonMessagesSendMessageUserHandler = makeSingleton(
  AddonMessagesSendMessageUserHandlerService,
);

/** Links to all messages, and to a conversation. */
@Injectable({ providedIn: 'root' })
export class AddonMessagesIndexLinkHandlerService extends CoreContentLinksHandlerBase {
  name = 'AddonMessagesIndexLinkHandler';
  pattern = /\/message\/index\.php/;
  override featureName = FEATURE;

  getActions(
    _siteIds: string[],
    _url: string,
    { user, id }: Record<string, string>,
  ): CoreContentLinksActionData[] {
    // "user" is whose messages they are when there is an "id" too.
    return [{ action: (siteId) => openMessages(Number(id || user), siteId) }];
  }
}

export const AddonMessagesIndexLinkHandler = makeSingleton(AddonMessagesIndexLinkHandlerService);

/** Links to the requests of people who would like to be contacts. */
@Injectable({ providedIn: 'root' })
export class AddonMessagesContactRequestLinkHandlerService extends CoreContentLinksHandlerBase {
  name = 'AddonMessagesContactRequestLinkHandler';
  pattern = /\/message\/pendingcontactrequests\.php/;
  override featureName = FEATURE;

  getActions(): CoreContentLinksActionData[] {
    return [
      {
        action: (siteId) =>
          CoreNavigator.navigateToSitePath('/messages/contacts', {
            siteId,
            preferCurrentTab: false,
          }),
      },
    ];
  }
}

export const AddonMessagesContactRequestLinkHandler = makeSingleton(
  AddonMessagesContactRequestLinkHandlerService,
);

/** Opens the conversation of a pushed message, and the contacts for a request. */
@Injectable({ providedIn: 'root' })
export class AddonMessagesPushClickHandlerService implements CorePushNotificationsClickHandler {
  readonly name = 'AddonMessagesPushClickHandler';
  readonly priority = 200;
  readonly featureName = FEATURE;

  handles({ notif, name }: CorePushNotificationsNotificationData): boolean {
    return CoreUtils.isFalseOrZero(notif) || name === 'messagecontactrequests';
  }

  async handleClick(notification: CorePushNotificationsNotificationData): Promise<void> {
    const { site, name, userfromid, customdata } = notification;
    const options = { siteId: site, preferCurrentTab: false };
    const conversationId = Number(customdata?.['conversationid']);
    if (name === 'messagecontactrequests') {
      await CoreNavigator.navigateToSitePath('/messages/contacts', options);
    } else if (conversationId) {
      await CoreNavigator.navigateToSitePath(`/messages/discussion/${conversationId}`, options);
    } else {
      await openMessages(Number(userfromid), site);
    }
  }
}

export const AddonMessagesPushClickHandler = makeSingleton(AddonMessagesPushClickHandlerService);
