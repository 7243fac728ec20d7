import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import {
  CoreGeolocation,
  CoreGeolocationError,
  CoreGeolocationErrorReason,
} from '@/services/device/geolocation';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { Translate } from '@/services/lang/translate';
import { CoreUrl } from '@/services/text/url';
import { CoreMarkRequiredComponent } from '@/ui/form-controls/mark-required';
import type { AddonModDataPlace } from '../data.contract';
import { AddonModDataDecimalComponent, isDecimal, writeDecimal } from './decimal';
import { type AddonModDataFieldKind, AddonModDataFieldInput } from './field-kind';
import { AddonModDataLinkComponent } from './link';

/** About ten centimetres; nobody's device knows better. */
const DIGITS = 6;

@Component({
  selector: 'addon-mod-data-place-input',
  template: `
    <fieldset>
      <legend [core-mark-required]="field().required && !isSearch()">{{ field().name }}</legend>
      <addon-mod-data-decimal
        [label]="'addon.mod_data.latitude' | translate"
        [value]="control().value.latitude"
        (valueChange)="change({ latitude: $event })"
      />
      <addon-mod-data-decimal
        [label]="'addon.mod_data.longitude' | translate"
        [value]="control().value.longitude"
        (valueChange)="change({ longitude: $event })"
      />
      <ion-button fill="clear" (click)="locate()">
        <ion-icon slot="start" name="fas-location-dot" aria-hidden="true" />
        {{ 'addon.mod_data.here' | translate }}
      </ion-button>
      @if (field().description) {
        <p class="help">{{ field().description }}</p>
      }
    </fieldset>
  `,
  styleUrl: './field-input.scss',
  imports: [
    AddonModDataDecimalComponent,
    CoreMarkRequiredComponent,
    IonButton,
    IonIcon,
    TranslatePipe,
  ],
  // The form changes the value, as when it shows a draft.
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModDataPlaceInputComponent extends AddonModDataFieldInput<AddonModDataPlace> {
  protected change(part: Partial<AddonModDataPlace>): void {
    this.control().setValue({ ...this.control().value, ...part });
  }

  protected async locate(): Promise<void> {
    const loading = await CoreLoadings.show('addon.mod_data.locating', true);
    try {
      const { latitude, longitude } = await CoreGeolocation.getCoordinates();
      const write = (degrees: number) => String(Number(degrees.toFixed(DIGITS)));
      this.change({ latitude: write(latitude), longitude: write(longitude) });
    } catch (error) {
      const isOff =
        error instanceof CoreGeolocationError &&
        error.reason === CoreGeolocationErrorReason.LOCATION_NOT_ENABLED;
      const isRefused = error instanceof CoreGeolocationError && !isOff;
      const reason = isOff ? 'locationoff' : isRefused ? 'locationrefused' : 'nolocation';
      void CoreDomUtils.showErrorModal(`addon.mod_data.${reason}`, true);
    } finally {
      await loading.dismiss();
    }
  }
}

export const PLACE: AddonModDataFieldKind<AddonModDataPlace> = {
  input: AddonModDataPlaceInputComponent,
  empty: { latitude: '', longitude: '' },
  textOf: ({ latitude, longitude }) =>
    latitude && longitude
      ? `${writeDegrees(latitude, 'north', 'south')} ${writeDegrees(longitude, 'east', 'west')}`
      : '',
  show({ value }) {
    const href = CoreUrl.buildAddressURL(`${value.latitude},${value.longitude}`);

    return {
      component: AddonModDataLinkComponent,
      data: { href, text: PLACE.textOf(value) },
      text: href,
    };
  },
  findProblem: ({ latitude, longitude }) =>
    !latitude === !longitude && isWithin(latitude, 90) && isWithin(longitude, 180)
      ? undefined
      : 'addon.mod_data.notaplace',
};

const isWithin = (degrees: string, limit: number) =>
  isDecimal(degrees) && Math.abs(Number(degrees)) <= limit;

/** "6.2° S" rather than "-6.2". */
function writeDegrees(degrees: string, positive: string, negative: string): string {
  const direction = Number(degrees) < 0 ? negative : positive;

  return Translate.instant(`addon.mod_data.${direction}`, {
    $a: writeDecimal(String(Math.abs(Number(degrees)))),
  });
}
