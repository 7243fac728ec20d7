import {
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  ElementRef,
  NgZone,
  inject,
} from '@angular/core';
import { ProxyCmp } from '@ionic/angular/common';
import { defineCustomElement } from '@ionic/core/components/ion-back-button.js';

const INPUTS = [
  'color',
  'flipRtl',
  'icon',
  'ios',
  'lazy',
  'md',
  'mode',
  'name',
  'sanitize',
  'size',
  'src',
];

/**
 * Stands in for `@ionic/angular/ion-icon` (see `paths` in tsconfig.json). Controls of the kit that have icons bring the
 * element along; the kit's own `IonIcon` would add a second copy, with a framework of its own, to the first screen.
 */
@Component({
  selector: 'ion-icon',
  template: '<ng-content />',
  // eslint-disable-next-line @angular-eslint/no-inputs-metadata-property -- `ProxyCmp` makes their members.
  inputs: INPUTS,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
@ProxyCmp({ defineCustomElementFn: defineCustomElement, inputs: INPUTS })
export class IonIcon {
  // `ProxyCmp` needs these names.
  protected readonly el: HTMLElement = inject(ElementRef).nativeElement;
  protected readonly z = inject(NgZone);

  constructor() {
    inject(ChangeDetectorRef).detach();
  }
}
