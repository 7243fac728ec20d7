import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

/** Pages about the person that cover the whole app. */
@NgModule({
  imports: [
    RouterModule.forChild([
      {
        path: 'completeprofile',
        loadComponent: () =>
          import('./complete-profile/complete-profile-page').then(
            (m) => m.CoreUserCompleteProfilePage,
          ),
      },
    ]),
  ],
})
export class CoreUserAppLazyModule {}
