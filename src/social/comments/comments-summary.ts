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
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonNote } from '@ionic/angular/ion-note';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreSilentError } from '@/services/errors/errors';
import { listen } from '@/services/events/events';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreLatest } from '@/services/util/latest';
import { CoreUtils } from '@/services/util/utils';
import { CoreNotSentComponent } from '@/ui/not-sent/not-sent';
import { CORE_COMMENTS_PAGE_NAME, CoreComments, CoreCommentsProvider } from './comments';
import { type CoreCommentsAreaKey, isArea } from './comments-area';
import { CoreCommentsOffline, type CoreCommentsPendingComment } from './comments-offline';
import { CoreCommentsSyncProvider } from './comments-sync';

/** How many comments an item has, and the way to them. Show it where `CoreComments.areCommentsEnabledInSite()`. */
@Component({
  selector: 'core-comments',
  template: `
    @if (showItem()) {
      <ion-item button detail lines="none" (click)="openComments($event)">
        <ion-icon slot="start" name="far-comments" aria-hidden="true" />
        <ion-label>{{ 'core.comments.comments' | translate }}</ion-label>
        @if (waiting(); as comment) {
          <core-not-sent slot="end" [of]="comment" />
        }
        @if (shownCount(); as number) {
          <ion-note slot="end">{{ number }}</ion-note>
        }
      </ion-item>
    } @else {
      <ion-button fill="clear" (click)="openComments($event)">
        <ion-icon slot="start" name="far-comments" aria-hidden="true" />
        {{ 'core.comments.comments' | translate }}
        @if (shownCount(); as number) {
          ({{ number }})
        }
        @if (waiting(); as comment) {
          <core-not-sent iconOnly [of]="comment" />
        }
      </ion-button>
    }
  `,
  styles: ':host { display: block }',
  imports: [CoreNotSentComponent, IonButton, IonIcon, IonItem, IonLabel, IonNote, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreCommentsComponent implements OnChanges {
  readonly contextLevel = input.required<string>();
  readonly instanceId = input.required({ transform: numberAttribute });
  readonly component = input.required<string>();
  readonly itemId = input.required({ transform: numberAttribute });
  readonly area = input('');
  readonly courseId = input<number>();
  /** How many there are, where the site tells with the item. Else they are asked for. */
  readonly count = input<number>();
  /** As a line of its own, such as below an entry; else as a button inside a text. */
  readonly showItem = input(false, { transform: booleanAttribute });

  /** True while the number of comments is read. */
  // eslint-disable-next-line @angular-eslint/no-output-on-prefix
  readonly onLoading = output<boolean>();

  /** With "+" when there are more; empty without any, and while it isn't known. */
  protected readonly shownCount = computed(() => {
    const total = this.total();

    return total ? `${total}${this.hasMore() ? '+' : ''}` : '';
  });

  /** The person's own comment that the site doesn't have. */
  protected readonly waiting = signal<CoreCommentsPendingComment | undefined>(undefined);

  private readonly total = signal<number | undefined>(undefined);
  private readonly hasMore = signal(false);
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly latest = new CoreLatest();

  constructor() {
    listen(
      CoreCommentsProvider.COMMENTS_COUNT_CHANGED_EVENT,
      ({ countChange, ...area }) => {
        if (isArea(area, this.key)) {
          this.total.update((total = 0) => Math.max(0, total + countChange));
          void this.loadWaiting();
        }
      },
      this.siteId,
    );
    listen(
      CoreCommentsSyncProvider.AUTO_SYNCED,
      ({ componentName: component, ...area }) => {
        if (isArea({ ...area, component }, this.key)) {
          void this.load();
          void this.loadWaiting();
        }
      },
      this.siteId,
    );
  }

  ngOnChanges(): void {
    this.total.set(this.count());
    void this.loadWaiting();
    if (this.count() === undefined) {
      void this.load();
    }
  }

  /** Reads the number anew. */
  async doRefresh(): Promise<void> {
    await CoreUtils.ignoreErrors(CoreComments.invalidateCommentsData(...this.key, this.siteId));
    await this.load();
  }

  protected async openComments(event: Event): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    const [contextLevel, instanceId, component, itemId, area] = this.key;
    const path = [CORE_COMMENTS_PAGE_NAME, contextLevel, instanceId, component, itemId].join('/');
    await CoreNavigator.navigateToSitePath(path, { params: { area, courseId: this.courseId() } });
  }

  private get key(): CoreCommentsAreaKey {
    return [this.contextLevel(), this.instanceId(), this.component(), this.itemId(), this.area()];
  }

  private async loadWaiting(): Promise<void> {
    this.waiting.set(await CoreCommentsOffline.getComment(...this.key, this.siteId));
  }

  private async load(): Promise<void> {
    this.onLoading.emit(true);
    try {
      const { comments, count } = await this.latest.run(() =>
        CoreComments.getComments(...this.key, 0, { siteId: this.siteId }),
      );
      this.total.set(count ?? comments.length);
      this.hasMore.set(count === undefined && comments.length >= CoreCommentsProvider.pageSize);
    } catch (error) {
      // Without the number, the way to the comments is there all the same.
      if (error instanceof CoreSilentError) {
        return;
      }
    }
    this.onLoading.emit(false);
  }
}
