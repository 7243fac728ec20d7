import {
  ChangeDetectionStrategy,
  Component,
  computed,
  input,
  OnChanges,
  signal,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNetwork } from '@/platform/network';
import { ACTIVITY_WORK_CHANGED, type CoreActivitySync } from '@/services/course/activity-sync';
import { CoreContentViewer } from '@/services/dialogs/content-viewer';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreSites } from '@/services/sites/sites';
import { isWaitingWorkBeingSent } from '@/services/sync/being-sent';
import { followersOf } from '@/services/sync/followers';
import { showSyncing } from '@/services/sync/show-sending';
import type { CoreUnsentWork } from '@/services/sync/sync-base';
import { CoreLatest } from '@/services/util/latest';
import { CoreUtils } from '@/services/util/utils';
import { type BegunWork, forgetBegun } from '@/ui/item-editor/item-draft';
import { CoreKeptUntilComponent } from '@/ui/not-sent/kept-until';
import { CoreWaitingTextPipe } from '@/ui/not-sent/waiting-text';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { escapeText } from '@/ui/rich-text-editor/plain-text';
import { CoreCourseLeftOverComponent, findLeftOver, type LeftOver } from './left-over';

/** Tells what waits on this device for an activity, and why the site refused it; then people can try again or give it up. */
@Component({
  selector: 'core-course-unsent-work',
  template: `
    @for (one of refused(); track one.unsent.entry.id) {
      <core-notice icon="fas-triangle-exclamation" kind="warning" role="alert">
        @if (titleOf(one.unsent); as title) {
          <strong>{{ title }}</strong><br />
        }
        {{ 'core.course.workrefused' | translate: { $a: one.unsent.entry.problem } }}
        @if (one.following.length) {
          {{ 'core.course.followingwork' | translate }}
        }
        @if (!hasNewer()) {
          <ion-button fill="clear" (click)="send()">
            {{ 'core.tryagain' | translate }}
          </ion-button>
        }
        @if (one.text || one.files.length) {
          <ion-button fill="clear" (click)="show(one)">
            {{ 'core.course.showwork' | translate }}
          </ion-button>
        }
        <ion-button fill="clear" (click)="discard(one)">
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
    @for (one of leftOver(); track one.begun.key.id) {
      <core-course-left-over
        [title]="one.title"
        [text]="one.text"
        [files]="one.begun.entry.files"
        (discarded)="forget(one)"
      />
    }
    @if (waits() || refused().length || leftOver().length) {
      <core-kept-until />
    }
  `,
  styles: ':host { display: grid; gap: var(--space-3) } :host:empty { display: none }',
  imports: [
    CoreCourseLeftOverComponent,
    CoreKeptUntilComponent,
    CoreNoticeComponent,
    CoreWaitingTextPipe,
    IonButton,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreCourseUnsentWorkComponent implements OnChanges {
  readonly syncService = input.required<CoreActivitySync>();
  /** The activity's own id. */
  readonly instance = input.required<number>();
  readonly moduleName = input('');
  /** For a part of the activity: tells only of what belongs there. */
  readonly isWanted = input<(unsent: BegunWork) => boolean>(() => true);
  /** Whether the site has a newer version, so that it would refuse the work again. */
  readonly hasNewer = input(false);
  /** How often the activity was read. It may take now what it didn't before, or the other way round. */
  readonly reads = input(0);

  protected readonly refused = signal<RefusedWork[]>([]);
  protected readonly titleOf = titleOf;
  protected readonly waits = signal(false);
  protected readonly isBeingSent = computed(() => this.isOnItsWay() || isWaitingWorkBeingSent());
  /** What somebody had begun, and can't finish any more. */
  protected readonly leftOver = signal<LeftOver[]>([]);
  protected readonly isOnline = CoreNetwork.online;

  private readonly isOnItsWay = signal(false);
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly latest = new CoreLatest();

  constructor() {
    listen(
      ACTIVITY_WORK_CHANGED,
      ({ modName, instance }) => {
        if (modName === this.syncService().modName && instance === this.instance()) {
          this.ngOnChanges();
        }
      },
      this.siteId,
    );
  }

  ngOnChanges(): void {
    void this.read();
    void CoreUtils.ignoreErrors(this.findLeftOver());
  }

  protected async send(): Promise<void> {
    await showSyncing(this.syncService().syncActivity(this.instance(), this.siteId, true));
  }

  protected async show({ unsent, following, text, files }: RefusedWork): Promise<void> {
    const title = following.length ? '' : titleOf(unsent);
    const options = { displayCopyButton: true, filter: false, files };
    await CoreContentViewer.viewText(
      title || Translate.instant('core.course.writtenwork'),
      text,
      options,
    );
  }

  protected async discard({ unsent, following }: RefusedWork): Promise<void> {
    try {
      await (following.length
        ? CoreDomUtils.showDeleteConfirm('core.course.confirmdiscardall', {
            $a: following.length + 1,
          })
        : CoreDomUtils.showDeleteConfirm('core.course.confirmdiscardwork'));
      await this.syncService().discard(this.instance(), unsent, this.siteId);
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
    }
  }

  protected async forget(one: LeftOver): Promise<void> {
    this.leftOver.update((all) => all.filter((other) => other !== one));
    await forgetBegun(one.begun);
  }

  private async findLeftOver(): Promise<void> {
    const found = await this.latest.run(() =>
      findLeftOver(this.syncService(), this.instance(), this.siteId),
    );
    this.leftOver.set(found.filter(({ begun }) => this.isWanted()(begun)));
  }

  private async read(): Promise<void> {
    const unsent = await CoreUtils.ignoreErrors(
      this.syncService().getUnsent(this.instance(), this.siteId),
      [],
    );
    const refused = unsent
      .filter(({ entry }) => entry.problem !== null)
      .map((one) => withFollowers(one, unsent));
    const following = new Set(refused.flatMap((one) => one.following));
    const told = new Set([...refused.map((one) => one.unsent), ...following]);
    const wanted = unsent.filter(this.isWanted());
    this.refused.set(
      refused.filter((one) => wanted.includes(one.unsent) && !following.has(one.unsent)),
    );
    this.waits.set(wanted.some((one) => !told.has(one)));
    this.isOnItsWay.set(wanted.some(({ entry }) => entry.isBeingSent));
  }
}

/** What the site has refused, with what can't be sent without it. */
interface RefusedWork {
  unsent: CoreUnsentWork;
  following: CoreUnsentWork[];
  /** All that somebody has written there. */
  text: string;
  files: CoreFormFile[];
}

function withFollowers(unsent: CoreUnsentWork, all: CoreUnsentWork[]): RefusedWork {
  const following = followersOf(unsent, all);
  const parts = [unsent, ...following].filter((part) => part.work.getText);
  const texts = parts.map((part) => [titleOf(part), part.work.getText!(part.entry.data)]);

  return {
    unsent,
    following,
    text: texts
      .filter(([, text]) => text)
      .map(([title, text]) =>
        following.length && title ? `<h3>${escapeText(title)}</h3>${text}` : text,
      )
      .join(''),
    files: parts.flatMap(({ entry }) => entry.files),
  };
}

const titleOf = ({ work, entry }: CoreUnsentWork): string => work.getTitle?.(entry.data) ?? '';
