import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  input,
  numberAttribute,
  OnChanges,
  output,
  signal,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreSilentError } from '@/services/errors/errors';
import { listen } from '@/services/events/events';
import { CoreLatest } from '@/services/util/latest';
import { CoreComboboxComponent } from '@/ui/form-controls/combobox';
import { CoreNotSentComponent } from '@/ui/not-sent/not-sent';
import { CoreRating, type CoreRatedItem, CoreRatingProvider } from './rating';
import { CoreRatingItemBase } from './rating-item';
import { CoreRatingSyncProvider } from './rating-sync';

/** A scale with more values than that drops down. */
const MOST_BUTTONS = 5;

/** Rates an item with one tap. Nothing to see for those who can't. */
@Component({
  selector: 'core-rating-rate',
  templateUrl: './rate.html',
  styleUrl: './rate.scss',
  imports: [CoreComboboxComponent, CoreNotSentComponent, IonIcon, IonSelectOption, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreRatingRateComponent extends CoreRatingItemBase implements OnChanges {
  /** Items whose ratings are sent together, such as the posts of a discussion. */
  readonly itemSetId = input(0, { transform: numberAttribute });
  /** To stand at the end of a line with other things. Values that are words then drop down. */
  readonly compact = input(false, { transform: booleanAttribute });
  /** Who has made the item. */
  readonly userId = input.required({ transform: numberAttribute });

  /* eslint-disable @angular-eslint/no-output-on-prefix */
  readonly onLoading = output<boolean>();
  /** The rating was sent, or is kept until there is a connection. */
  readonly onUpdate = output<void>();
  /* eslint-enable @angular-eslint/no-output-on-prefix */

  protected readonly values = computed(
    () => this.ratingInfo().scales.find(({ id }) => id === this.scaleId())?.items ?? [],
  );
  protected readonly hasButtons = computed(
    () =>
      this.values().length <= MOST_BUTTONS &&
      (!this.compact() || this.values().every(({ name }) => name.length <= 2)),
  );
  /** What was chosen here, while the site doesn't know it. */
  protected readonly waiting = signal<
    { rating: number | null; problem?: string | null } | undefined
  >(undefined);
  protected readonly isSending = signal(false);
  protected readonly rating = computed(() => {
    const waiting = this.waiting();

    return waiting ? waiting.rating : (this.item()?.rating ?? null);
  });

  private readonly latest = new CoreLatest();

  constructor() {
    super();
    const events = [CoreRatingProvider.RATING_SAVED_EVENT, CoreRatingSyncProvider.SYNCED_EVENT];
    listen(events, () => void this.readWaiting(), this.siteId);
  }

  async ngOnChanges(): Promise<void> {
    this.onLoading.emit(true);
    await this.readWaiting();
    this.onLoading.emit(false);
  }

  /** Another tap takes the rating back, unless somebody has tapped twice out of habit. */
  protected tap(value: number, { detail: taps }: MouseEvent): void {
    if (value !== this.rating()) {
      void this.rate(value);
    } else if (taps < 2) {
      void this.rate(null);
    }
  }

  protected async rate(rating: number | null): Promise<void> {
    if (rating === this.rating() && !this.waiting()?.problem) {
      return;
    }
    this.waiting.set({ rating });
    this.isSending.set(true);
    try {
      await this.latest.run(() => CoreRating.addRating(this.ratedItem, rating, this.siteId));
      this.onUpdate.emit();
    } catch (error) {
      if (error instanceof CoreSilentError) {
        return;
      }
      void CoreDomUtils.showErrorModal(error);
    }
    this.isSending.set(false);
    await this.readWaiting();
  }

  private get ratedItem(): CoreRatedItem {
    const { component, ratingarea: ratingArea } = this.ratingInfo();

    return {
      component,
      ratingArea,
      contextLevel: this.contextLevel(),
      instanceId: this.instanceId(),
      itemId: this.itemId(),
      itemSetId: this.itemSetId(),
      scaleId: this.scaleId(),
      userId: this.userId(),
      aggregateMethod: this.aggregateMethod(),
    };
  }

  /** What was just chosen isn't overwritten while it is on its way. */
  private async readWaiting(): Promise<void> {
    const waiting = await CoreRating.getWaitingRating(this.ratedItem, this.siteId);
    if (!this.isSending()) {
      this.waiting.set(waiting);
    }
  }
}
