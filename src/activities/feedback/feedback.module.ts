import { NgModule } from '@angular/core';

import { CoreActivityHandler } from '@/course/module/activity-kind';
import { provideActivity } from '@/course/module/provide-activity';
import type { CoreLink } from '@/services/delegates/link';
import { pageRoutes } from '@/services/navigation/feature-pages';
import { listRoutes } from '@/services/navigation/route-helpers';

const NAME = 'AddonModFeedback';
const links = () => import('./feedback-links');

/** Shows feedbacks in their course, and opens them. */
export class AddonModFeedbackModuleHandlerService extends CoreActivityHandler {}

/** Links to the site's other pages of a feedback, which name its module by "id". */
const linkTo = (name: string, pattern: RegExp, open: CoreLink['open']): CoreLink => ({
  name: `${NAME}${name}LinkHandler`,
  pattern,
  isEnabled: ({ id }) => !!id('id'),
  open,
});

@NgModule({
  providers: [
    provideActivity({
      modName: 'feedback',
      handler: AddonModFeedbackModuleHandlerService,
      main: () => import('./feedback-index').then((m) => m.AddonModFeedbackIndexComponent),
      service: () => import('./feedback-service').then((m) => m.AddonModFeedback),
      sync: () => import('./feedback-sync').then((m) => m.AddonModFeedbackSync),
      indexLinkName: `${NAME}LinkHandler`,
      pages: {
        form: () => import('./form/form-page').then((m) => m.AddonModFeedbackFormPage),
        nonrespondents: () =>
          import('./responses/nonrespondents-page').then(
            (m) => m.AddonModFeedbackNonRespondentsPage,
          ),
      },
      routes: (path) =>
        listRoutes(
          {
            path: `${path}/attempts`,
            loadComponent: () =>
              import('./responses/attempts-page').then((m) => m.AddonModFeedbackAttemptsPage),
          },
          pageRoutes({
            ':attemptId': () =>
              import('./responses/attempt-page').then((m) => m.AddonModFeedbackAttemptPage),
          }),
        ),
      links: [
        linkTo('Analysis', /\/mod\/feedback\/analysis\.php.*([&?]id=\d+)/, async (link) =>
          (await links()).openAnalysis(link),
        ),
        linkTo('Complete', /\/mod\/feedback\/complete\.php.*([?&](id|gopage)=\d+)/, async (link) =>
          (await links()).openForm(link),
        ),
        linkTo('Print', /\/mod\/feedback\/print\.php.*([?&](id)=\d+)/, async (link) =>
          (await links()).openPreview(link),
        ),
        linkTo(
          'ShowEntries',
          /\/mod\/feedback\/show_entries\.php.*([?&](id|showcompleted)=\d+)/,
          async (link) => (await links()).openResponses(link),
        ),
        linkTo(
          'ShowNonRespondents',
          /\/mod\/feedback\/show_nonrespondents\.php.*([?&](id)=\d+)/,
          async (link) => (await links()).openNonRespondents(link),
        ),
      ],
      taps: [
        {
          name: `${NAME}PushClickHandler`,
          kinds: ['submission', 'message'],
          open: async (notification) => (await links()).openNotification(notification),
        },
      ],
    }),
  ],
})
export class AddonModFeedbackModule {}
