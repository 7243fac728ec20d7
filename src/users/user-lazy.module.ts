import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

const loadAboutPage = () => import('./about/about-page').then((m) => m.CoreUserAboutPage);

@NgModule({
  imports: [
    RouterModule.forChild([
      { path: '', pathMatch: 'full', redirectTo: 'about' },
      { path: 'about', loadComponent: loadAboutPage },
      // Other screens link to a person's profile, which has nothing more to show yet.
      { path: 'profile', loadComponent: loadAboutPage },
    ]),
  ],
})
export class CoreUserLazyModule {}
