import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';

import { CoreError } from '@/services/errors/errors';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreWait } from '@/services/util/wait';
import { pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';

/** A page that loads: it shows what is stored, then what the site has, or why there is nothing. */
@Component({
  selector: 'gallery-page-content',
  template: `
    <ion-button fill="outline" (click)="fails.set(!fails())"
      >Site answers: {{ !fails() }}</ion-button
    >
    <ion-button fill="outline" (click)="news.refresh()">Refresh</ion-button>
    <core-page-content [of]="news">
      @if (news.value(); as it) {
        <h2>{{ it.title }}</h2>
        <p>{{ it.text }}</p>
      }
    </core-page-content>

    <core-page-content [of]="closed" />
  `,
  imports: [CorePageContentComponent, IonButton],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class GalleryPageContentComponent {
  readonly fails = signal(false);

  readonly news = pageContent({
    read: async ({ readingStrategy }) => {
      if (readingStrategy === CoreSitesReadingStrategy.CACHE_FIRST) {
        return { title: 'School fair', text: 'As it was stored: Saturday at 10.' };
      }
      await CoreWait.wait(800);
      if (this.fails()) {
        throw new CoreError('The site can’t be reached.');
      }

      return { title: 'School fair', text: 'As the site has it: Saturday at 11, in the gym.' };
    },
  });

  readonly closed = pageContent({
    read: () => Promise.reject(new CoreError('This page is closed until Monday.')),
  });
}
