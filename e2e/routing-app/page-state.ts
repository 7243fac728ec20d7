import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular';

import { CoreNavigator } from '@/services/navigation/navigator';

const PARAMS = ['courseId', 'id', 'userId', 'record'];

const readParams = () =>
  PARAMS.map((name) => JSON.stringify(CoreNavigator.getRouteParam<unknown>(name))).join(' ');

let made = 0;

/** What a page hears of its coming and going. */
export abstract class SamplePage {
  readonly heard: string[] = [];
  params = readParams();

  ionViewWillEnter(): void {
    this.params = readParams();
  }

  ionViewDidEnter(): void {
    this.heard.push('enter');
  }

  ionViewDidLeave(): void {
    this.heard.push('leave');
  }
}

/** Tells which instance of a page this is and what it was opened with, and has a count to keep. */
@Component({
  selector: 'page-state',
  template: `
    <p data-made>{{ made }}</p>
    <p data-params>{{ page().params }}</p>
    <p data-heard>{{ page().heard.join(' ') }}</p>
    <ion-button data-count (click)="count = count + 1">{{ count }}</ion-button>
  `,
  styles: ':host { display: block; height: 3000px }',
  imports: [IonButton],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PageState {
  readonly page = input.required<SamplePage>();

  protected readonly made = ++made;
  protected count = 0;
}
