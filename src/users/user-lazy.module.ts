import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

import { backToCourse } from '@/services/course/back-to-course';
import type { CoreWayBack } from '@/services/navigation/way-back';

const backToProfile: CoreWayBack = ({ userId, courseId }) =>
  userId && `../profile;userId=${Number(userId)}${courseId ? `;courseId=${Number(courseId)}` : ''}`;

@NgModule({
  imports: [
    RouterModule.forChild([
      { path: '', pathMatch: 'full', redirectTo: 'profile' },
      {
        path: 'profile',
        data: { backTo: backToCourse },
        loadComponent: () => import('./profile/profile-page').then((m) => m.CoreUserProfilePage),
      },
      {
        path: 'about',
        data: { backTo: backToProfile },
        loadComponent: () => import('./about/about-page').then((m) => m.CoreUserAboutPage),
      },
    ]),
  ],
})
export class CoreUserLazyModule {}
