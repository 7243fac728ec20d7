/* eslint-disable @angular-eslint/no-output-on-prefix -- Markup of plug-ins knows the outputs by these names. */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  type DoCheck,
  effect,
  ElementRef,
  inject,
  input,
  model,
  type OnChanges,
  type OnInit,
  output,
  signal,
  type SimpleChanges,
  untracked,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { Subject } from 'rxjs';

import { CoreNetwork } from '@/platform/network';
import { CORE_SITE_PLUGINS_UPDATE_COURSE_CONTENT } from '@/services/course/module-events';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { tellReaders } from '@/services/dialogs/read-failure';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreLatest, CoreOvertakenError } from '@/services/util/latest';
import { CoreUtils } from '@/services/util/utils';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { ChangedEntries } from '../compile/changed-entries';
import { CoreCompileHtmlComponent } from '../compile/compile-html';
import { isForPeople } from '../compile/failure';
import type { CoreSitePluginsInitResult } from '../handler';
import {
  CoreSitePlugins,
  type CoreSitePluginsArgs,
  type CoreSitePluginsPreSets,
} from '../siteplugins';
import type { CoreSitePluginsContent } from '../siteplugins.contract';
import { openContentPage } from './open-content';
import { TypedInput } from './typed-input';

type Data = Record<string, unknown>;

export interface CoreSitePluginsContentLoaded {
  refresh: boolean;
  success: boolean;
  content: string;
}

/** What a method of a site's plug-in renders: asks the site for it, shows it and keeps it fresh. */
@Component({
  selector: 'core-site-plugins-plugin-content',
  template: `
    <core-loading [hideUntil]="dataLoaded()" [fullscreen]="fullscreen()">
      @if (!initResult()?.failure && failure(); as message) {
        @if (fullscreen()) {
          <core-load-error [message]="message" (tryAgain)="refreshContent()" />
        } @else {
          <core-notice icon="fas-triangle-exclamation" role="status">
            {{ message }}
            <ion-button fill="clear" (click)="refreshContent()">
              {{ 'core.tryagain' | translate }}
            </ion-button>
          </core-notice>
        }
      } @else {
        <core-compile-html
          [text]="content()"
          [javascript]="javascript()"
          [jsData]="jsData()"
          [forceCompile]="forceCompile() && jsData()"
          [failure]="initResult()?.failure"
        />
      }
    </core-loading>
  `,
  styles: ':host { display: block; }',
  imports: [
    CoreCompileHtmlComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreNoticeComponent,
    IonButton,
    TranslatePipe,
  ],
  // `data` changes in place.
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { 'data-own-input': '', '(input)': 'typed.hold()', '(ionChange)': 'typed.note()' },
})
export class CoreSitePluginsPluginContentComponent implements OnChanges, OnInit, DoCheck {
  readonly component = model('');
  readonly method = model.required<string>();
  readonly args = model<CoreSitePluginsArgs>();
  readonly initResult = input<CoreSitePluginsInitResult>();
  /** For the markup and the script, which see what changes in it. */
  readonly data = model<Data | undefined>({});
  /** The title of what is opened from here, unless that has its own. */
  readonly pageTitle = input<string>();
  readonly preSets = model<CoreSitePluginsPreSets>();
  /** False where it is one of several things on a page: a small spinner is enough there. */
  readonly fullscreen = input(true);

  readonly onContentLoaded = output<CoreSitePluginsContentLoaded>();
  /** Whether it is a refresh. */
  readonly onLoadingContent = output<boolean>();
  /** A directive of its markup has had a function of the site answered. */
  readonly siteCalled = output<void>();

  readonly content = signal('');
  readonly javascript = signal('');
  readonly otherData = signal<Data | undefined>(undefined);
  /** All that the markup and the script can reach. */
  readonly jsData = signal<Data | undefined>(undefined);
  readonly forceCompile = signal(false);
  readonly dataLoaded = signal(false);
  /** Fires when a refresh begins. */
  readonly invalidateObservable = new Subject<void>();
  /** For what its markup begins there, and ends when people may have gone elsewhere. */
  readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** Why there is nothing to show. */
  protected readonly failure = signal<string | undefined>(undefined);
  protected readonly typed = new TypedInput();

  private readonly compiled = viewChild(CoreCompileHtmlComponent);
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly latest = new CoreLatest();
  private readonly changedData = new ChangedEntries();
  private readonly request = computed(() => ({
    component: this.component(),
    method: this.method(),
    args: this.args(),
    preSets: this.preSets(),
  }));
  /** What was asked for the content that is shown. */
  private shown?: ReturnType<typeof this.request>;

  constructor() {
    effect(() => {
      if (CoreNetwork.online() && untracked(this.failure)) {
        untracked(() => void this.fetchContent());
      }
    });
  }

  /** What the markup and the script have become, while that is shown. */
  get view(): Data | undefined {
    return this.compiled()?.instance;
  }

  ngOnChanges({ initResult }: SimpleChanges): void {
    // The handler has started at last.
    if (initResult?.previousValue?.failure) {
      void this.fetchContent();
    }
  }

  ngOnInit(): void {
    void this.fetchContent();
  }

  ngDoCheck(): void {
    const changes = this.changedData.take(this.data());
    Object.assign(this.jsData() ?? {}, changes);
  }

  /** Of several that overlap, the last one that was asked for counts. */
  async fetchContent(refresh = false): Promise<void> {
    this.onLoadingContent.emit(refresh);
    this.forceCompile.set(false);
    const request = this.request();
    // Without a connection the stored answer would serve, and its new view would be empty.
    const read = () =>
      refresh && this.typed.isThere ? this.readAnew() : this.read(request.preSets);
    let success = false;
    try {
      this.show(await this.latest.run(read));
      this.shown = request;
      success = true;
    } catch (error) {
      if (error instanceof CoreOvertakenError) {
        return;
      }
      this.fail(error);
    }
    this.dataLoaded.set(true);
    this.onContentLoaded.emit({ refresh, success, content: this.content() });
  }

  /** Opens content on a page of its own. `true` for `jsData` passes on the data of this one. */
  openContent(
    title?: string,
    args: CoreSitePluginsArgs = {},
    component?: string,
    method?: string,
    jsData?: Data | boolean,
    preSets?: CoreSitePluginsPreSets,
    ptrEnabled?: boolean,
  ): void {
    openContentPage(component || this.component(), method || this.method(), {
      title,
      args: args ?? {},
      initResult: this.initResult(),
      jsData: jsData === true ? this.data() : jsData || undefined,
      preSets,
      ptrEnabled,
    });
  }

  async refreshContent(showSpinner = true): Promise<void> {
    if (showSpinner) {
      this.dataLoaded.set(false);
    }
    this.invalidateObservable.next();
    await CoreUtils.ignoreErrors(
      CoreSitePlugins.invalidateContent(this.component(), this.method(), this.args(), this.siteId),
    );
    await this.fetchContent(true);
  }

  /** Shows other content in place of this. */
  updateContent(
    args?: CoreSitePluginsArgs,
    component?: string,
    method?: string,
    jsData?: Data,
    preSets?: CoreSitePluginsPreSets,
  ): void {
    this.ask({
      component: component || this.component(),
      method: method || this.method(),
      args,
      preSets: preSets ?? this.preSets(),
    });
    this.dataLoaded.set(false);
    Object.assign(this.data() ?? {}, jsData);
    void this.fetchContent();
  }

  /** What the script's function of this name answers; nothing when there is none. */
  callComponentFunction(name: string, params?: unknown[]): unknown {
    return this.compiled()?.callComponentFunction(name, params);
  }

  /** Has the page of the course show an activity as it is now. */
  updateModuleCourseContent(cmId: number, alreadyFetched?: boolean): void {
    CoreEvents.trigger(
      CORE_SITE_PLUGINS_UPDATE_COURSE_CONTENT,
      { cmId, alreadyFetched },
      this.siteId,
    );
  }

  /** Stores the content as it is now, for the next visit. What is shown stays. */
  async updateCachedContent(): Promise<void> {
    await this.readAnew();
  }

  /** The site has what somebody has typed. Should it not answer what follows, a stored answer serves: nobody sends it twice. */
  noteSent(): void {
    this.typed.forget();
  }

  private ask({ component, method, args, preSets }: ReturnType<typeof this.request>): void {
    this.component.set(component);
    this.method.set(method);
    this.args.set(args);
    this.preSets.set(preSets);
  }

  private read(preSets?: CoreSitePluginsPreSets): Promise<CoreSitePluginsContent> {
    const { component, method, args } = this.request();

    return CoreSitePlugins.getContent(component, method, args, { ...preSets, siteId: this.siteId });
  }

  private readAnew(): Promise<CoreSitePluginsContent> {
    return this.read({
      ...this.preSets(),
      ...CoreSites.getReadingStrategyPreSets(CoreSitesReadingStrategy.SERVER_ONLY),
    });
  }

  private show(answer: CoreSitePluginsContent): void {
    this.typed.forget();
    this.data.update((data) => data ?? {});
    this.failure.set(undefined);
    this.content.set(answer.templates[0]?.html ?? '');
    this.javascript.set(answer.javascript);
    this.otherData.set(answer.otherdata);
    this.forceCompile.set(true);
    this.jsData.set({
      ...this.args(),
      ...this.data(),
      ...CoreSitePlugins.createDataForJS(this.initResult(), answer),
      fetchContent: this.fetchContent.bind(this),
      openContent: this.openContent.bind(this),
      refreshContent: this.refreshContent.bind(this),
      updateContent: this.updateContent.bind(this),
      updateModuleCourseContent: this.updateModuleCourseContent.bind(this),
      updateCachedContent: this.updateCachedContent.bind(this),
    });
  }

  /** What is shown stays, with all that people have typed there. A failure is told once: in a dialog then, else in its place. */
  private fail(error: unknown): void {
    // An answer that makes no sense has no words for people.
    const reason = isForPeople(error) ? error : undefined;
    if (this.shown) {
      this.ask(this.shown);
      void tellReaders(this.element, reason, 'core.errorloadingcontent');
    } else {
      const message = CoreDomUtils.getErrorMessage(reason);
      this.content.set('<div></div>');
      this.failure.set(message ?? Translate.instant('core.errorloadingcontent'));
    }
  }
}
