import { NgModule, provideAppInitializer } from '@angular/core';

import { ZelmarBiometricLoginModule } from '@/login/biometric/biometric-login.module';
import { CoreAnalytics } from '@/services/analytics/analytics';
import { CoreConstants } from '@/services/constants';
import { CoreCourseProvider } from '@/services/course/course';
import { ZelmarCourseProvider } from '@/services/course/zelmar-course';
import { CoreEvents } from '@/services/events/events';
import { countPushes } from './analytics/count-pushes';
import { ZelmarFirebaseAnalyticsHandlerService } from './analytics/push-analytics';
import { ZelmarMatomoAnalyticsHandlerService } from './analytics/tracker';

/** What the maker of the app adds for people who have an account. It loads with the core's features for them. */
@NgModule({
  imports: [ZelmarBiometricLoginModule],
  providers: [
    { provide: CoreCourseProvider, useExisting: ZelmarCourseProvider },
    provideAppInitializer(() => {
      CoreAnalytics.registerHandler(new ZelmarFirebaseAnalyticsHandlerService());
      CoreAnalytics.registerHandler(new ZelmarMatomoAnalyticsHandlerService());
      countPushes();
      if (!CoreConstants.CONFIG.disableappratings) {
        CoreEvents.on(CoreEvents.ACTIVITY_DATA_SENT, askForRating);
      }
    }),
  ],
})
export class ZelmarAccountModule {}

/** Nobody is disturbed in the middle of an exam or a package. */
async function askForRating({ module }: { module: string }): Promise<void> {
  if (module !== 'quiz' && module !== 'scorm') {
    const { ZelmarAppRatings } = await import('./ratings/app-ratings');
    await ZelmarAppRatings.rateTheApp();
  }
}
