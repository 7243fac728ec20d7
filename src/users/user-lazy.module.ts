import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

@NgModule({
  imports: [
    RouterModule.forChild([
      { path: '', pathMatch: 'full', redirectTo: 'profile' },
      {
        path: 'profile',
        loadComponent: () => import('./profile/profile-page').then((m) => m.CoreUserProfilePage),
      },
      {
        path: 'about',
        loadComponent: () => import('./about/about-page').then((m) => m.CoreUserAboutPage),
      },
    ]),
  ],
})
export class CoreUserLazyModule {}
