import {
  ChangeDetectionStrategy,
  Component,
  input,
  OnChanges,
  OnDestroy,
  signal,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNetwork } from '@/platform/network';
import { ACTIVITY_WORK_CHANGED, type CoreActivitySync } from '@/services/course/activity-sync';
import { CoreContentViewer } from '@/services/dialogs/content-viewer';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { showSyncing } from '@/services/sync/show-sending';
import type { CoreUnsentWork } from '@/services/sync/sync-base';
import { CoreUtils } from '@/services/util/utils';
import { CoreWaitingTextPipe } from '@/ui/not-sent/waiting-text';
import { CoreNoticeComponent } from '@/ui/notice/notice';

/** Tells what waits on this device for an activity, and why the site refused it; then people can try again or give it up. */
@Component({
  selector: 'core-course-unsent-work',
  template: `
    @for (unsent of refused(); track unsent.entry.id) {
      <core-notice icon="fas-triangle-exclamation" kind="warning" role="alert">
        @if (unsent.work.getTitle; as getTitle) {
          <strong>{{ getTitle(unsent.entry.data) }}</strong><br />
        }
        {{ 'core.course.workrefused' | translate: { $a: unsent.entry.problem } }}
        @if (!hasNewer()) {
          <ion-button fill="clear" (click)="send()">
            {{ 'core.tryagain' | translate }}
          </ion-button>
        }
        @if (
          unsent.work.getText &&
          (unsent.work.getText(unsent.entry.data) || unsent.entry.files.length)
        ) {
          <ion-button fill="clear" (click)="show(unsent)">
            {{ 'core.course.showwork' | translate }}
          </ion-button>
        }
        <ion-button fill="clear" (click)="discard(unsent)">
          {{ 'core.course.discardwork' | translate }}
        </ion-button>
      </core-notice>
    }
    @if (waits()) {
      <core-notice icon="fas-arrows-rotate" kind="info" role="status">
        {{
          'core.hasdatatosync' | coreWaitingText: isBeingSent() | translate: { $a: moduleName() }
        }}
        @if (isOnline() && !isBeingSent()) {
          <ion-button fill="clear" (click)="send()">{{
            'core.course.sendnow' | translate
          }}</ion-button>
        }
      </core-notice>
    }
  `,
  styles: ':host { display: grid; gap: var(--space-3) } :host:empty { display: none }',
  imports: [CoreNoticeComponent, CoreWaitingTextPipe, IonButton, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreCourseUnsentWorkComponent implements OnChanges, OnDestroy {
  readonly syncService = input.required<CoreActivitySync>();
  /** The activity's own id. */
  readonly instance = input.required<number>();
  readonly moduleName = input('');
  /** For a part of the activity: tells only of what belongs there. */
  readonly isWanted = input<(unsent: CoreUnsentWork) => boolean>(() => true);
  /** Whether the site has a newer version, so that it would refuse the work again. */
  readonly hasNewer = input(false);

  protected readonly refused = signal<CoreUnsentWork[]>([]);
  protected readonly waits = signal(false);
  protected readonly isBeingSent = signal(false);
  protected readonly isOnline = CoreNetwork.online;

  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly observer = CoreEvents.on(
    ACTIVITY_WORK_CHANGED,
    ({ modName, instance }) => {
      if (modName === this.syncService().modName && instance === this.instance()) {
        void this.read();
      }
    },
    this.siteId,
  );

  ngOnChanges(): void {
    void this.read();
  }

  ngOnDestroy(): void {
    this.observer.off();
  }

  protected async send(): Promise<void> {
    await showSyncing(this.syncService().syncActivity(this.instance(), this.siteId, true));
  }

  protected async show({ work, entry: { data, files } }: CoreUnsentWork): Promise<void> {
    const title = work.getTitle?.(data) ?? Translate.instant('core.course.writtenwork');
    const options = { displayCopyButton: true, filter: false, files };
    await CoreContentViewer.viewText(title, work.getText!(data), options);
  }

  protected async discard(unsent: CoreUnsentWork): Promise<void> {
    try {
      await CoreDomUtils.showDeleteConfirm('core.course.confirmdiscardwork');
      await this.syncService().discard(this.instance(), unsent, this.siteId);
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
    }
  }

  private async read(): Promise<void> {
    const unsent = await CoreUtils.ignoreErrors(
      this.syncService().getUnsent(this.instance(), this.siteId),
      [],
    );
    const wanted = unsent.filter(this.isWanted());
    const refused = wanted.filter(({ entry }) => entry.problem !== null);
    this.refused.set(refused);
    this.waits.set(wanted.length > refused.length);
    this.isBeingSent.set(wanted.some(({ entry }) => entry.isBeingSent));
  }
}
