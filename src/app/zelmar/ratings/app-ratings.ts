import { Injectable } from '@angular/core';

import { CoreNetwork } from '@/platform/network';
import { makeSingleton } from '@/platform/singleton';
import { CoreStorage } from '@/services/config/storage';
import { CoreConstants } from '@/services/constants';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreToasts } from '@/services/dialogs/toasts';
import { Translate } from '@/services/lang/translate';
import { CoreApp } from '@/services/navigation/app';
import type {} from '@/services/sites/app-services.contract';
import { requireDone } from '@/services/sites/failures';
import { CoreWS } from '@/services/sites/ws';
import { CoreUtils } from '@/services/util/utils';

const APP_RATED = 'app_rated';
const SECONDS_DAY = 86_400;
const QUESTION_TIME = 5000;

interface Rating {
  /** Whether people have said what they think. They aren't asked again then. */
  completed: boolean;
  /** In seconds. */
  timemodified: number;
}

/** Asks people now and then whether they like the app, and leads them to its store or to its makers. */
@Injectable({ providedIn: 'root' })
export class ZelmarAppRatingsService {
  /** One question at a time. */
  private isAsking = false;

  async rateTheApp(force = false): Promise<void> {
    const { appstores } = CoreConstants.CONFIG;
    if (!appstores || this.isAsking || !CoreNetwork.isOnline()) {
      return;
    }
    this.isAsking = true;
    setTimeout(() => (this.isAsking = false), QUESTION_TIME);
    if (!force && !(await CoreUtils.ignoreErrors(this.shouldOpenAppRate(), false))) {
      return;
    }
    await CoreToasts.show({
      message: 'zelmar.ratetheapp',
      translateMessage: true,
      duration: QUESTION_TIME,
      buttons: [
        { text: Translate.instant('core.yes'), handler: () => this.openStorePage() },
        { text: Translate.instant('core.no'), handler: () => this.sendFeedback(false) },
        {
          text: Translate.instant('zelmar.remindmelater'),
          handler: () => this.setAppRated(false),
        },
      ],
    });
  }

  /** Whether nobody has answered yet, nor put it off within the last day. */
  async shouldOpenAppRate(): Promise<boolean> {
    const rating = await CoreStorage.get<Rating>(APP_RATED, { completed: false, timemodified: 0 });

    return !rating.completed && Date.now() / 1000 > rating.timemodified + SECONDS_DAY;
  }

  async setAppRated(completed: boolean): Promise<void> {
    const rating: Rating = { completed, timemodified: Math.floor(Date.now() / 1000) };
    await CoreStorage.set(APP_RATED, rating);
  }

  openStorePage(): void {
    const url = CoreApp.getAppStoreUrl(CoreConstants.CONFIG.appstores ?? {});
    if (!url) {
      void this.sendFeedback(true);
      return;
    }
    void CoreDomUtils.showAlertWithOptions({
      header: Translate.instant('zelmar.ratetheapp_feedbackok'),
      message: Translate.instant('zelmar.ratetheapp_sendtostore'),
      buttons: [
        this.notToday(),
        {
          text: Translate.instant('core.yes'),
          handler: async () => {
            await CoreUtils.openInBrowser(url, { showBrowserWarning: false });
            await this.setAppRated(true);
          },
        },
      ],
    });
  }

  async sendFeedback(positive: boolean): Promise<void> {
    if (!CoreConstants.CONFIG.appServicesUrl) {
      return;
    }
    await CoreDomUtils.showTextareaPrompt(
      Translate.instant(`zelmar.ratetheapp_feedback${positive ? 'ok' : 'ko'}`),
      Translate.instant('zelmar.ratetheapp_feedbackmessage'),
      [
        this.notToday(),
        { text: Translate.instant('core.send'), handler: (text) => this.submit(text as string) },
      ],
      Translate.instant('zelmar.ratetheapp_feedbackplaceholder'),
    );
  }

  async submitFeedback(feedbacktext: string): Promise<void> {
    const { appServicesUrl: siteUrl = '', app_id: appid } = CoreConstants.CONFIG;
    const params = { feedbacktext, appid };
    requireDone(await CoreWS.callAjax('local_apps_submit_feedback', params, { siteUrl }));
  }

  /** While this fails, the dialog stays open with the text. */
  private async submit(text: string): Promise<void> {
    if (!text.trim()) {
      return;
    }
    try {
      await this.submitFeedback(text);
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      throw error;
    }
    await this.setAppRated(true);
    void CoreToasts.show({ message: 'zelmar.ratetheapp_feedbacksent', translateMessage: true });
  }

  private notToday() {
    return {
      text: Translate.instant('zelmar.nottoday'),
      role: 'cancel' as const,
      handler: () => this.setAppRated(false),
    };
  }
}

export const ZelmarAppRatings = makeSingleton(ZelmarAppRatingsService);
