import { NgTemplateOutlet } from '@angular/common';
import {
  afterEveryRender,
  booleanAttribute,
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  computed,
  ElementRef,
  inject,
  Injector,
  input,
  OnChanges,
  OnDestroy,
  OnInit,
  output,
  signal,
  type SimpleChanges,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreConstants } from '@/services/constants';
import { CoreCourse } from '@/services/course/course';
import type {
  CoreCourseModuleCompletionData,
  CoreCourseModuleData,
  CoreCourseSectionData,
} from '@/services/course/course-data';
import { CoreCourseHelper } from '@/services/course/course-helper';
import {
  CoreCourseModuleDelegate,
  type CoreCourseModuleButton,
} from '@/services/delegates/courses/course-module-delegate';
import type { DownloadButtonState } from '@/services/downloads/button-state';
import { moduleDownload } from '@/services/downloads/buttons';
import type { DownloadStatus } from '@/services/files/download-status';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';
import { CoreLogger } from '@/services/util/logger';
import { CoreUtils } from '@/services/util/utils';
import { CoreCollapsibleItemDirective } from '@/ui/collapsible-item/collapsible-item';
import { onByDefault } from '@/ui/flag-input';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreModIconComponent } from '@/ui/module-icon/module-icon';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreCourseModuleCompletionComponent } from './completion';
import { CoreCourseModuleCompletionLegacyComponent } from './completion-legacy';
import { CoreCourseModuleDatesComponent } from './module-dates';
import { whenNearScreen } from './near-screen';

/** What does something itself. Explanations in texts keep their taps from others anyway. */
const CONTROLS =
  'a, button, summary, label, input, select, textarea, audio, video, core-h5p-player';

/** An activity or resource in a list. */
@Component({
  selector: 'core-course-module',
  templateUrl: './module-item.html',
  styleUrl: './module-item.scss',
  imports: [
    CoreNoticeComponent,
    NgTemplateOutlet,
    CoreCollapsibleItemDirective,
    CoreCourseModuleCompletionComponent,
    CoreCourseModuleCompletionLegacyComponent,
    CoreCourseModuleDatesComponent,
    CoreFormatTextComponent,
    CoreModIconComponent,
    IonIcon,
    IonSpinner,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class.indented]': 'indented()', '(click)': 'cardClicked($event)' },
})
export class CoreCourseModuleComponent implements OnChanges, OnInit, OnDestroy {
  readonly module = input.required<CoreCourseModuleData>();
  /** The section that holds the module: people who may not see it can't open the module. */
  readonly section = input<CoreCourseSectionData>();
  readonly showActivityDates = input(false, { transform: booleanAttribute });
  /** Shows what completes the module, and always lets people mark it themselves where they can. */
  readonly showCompletionConditions = input(false, { transform: booleanAttribute });
  /** As old sites show it. The configuration decides when absent, else the release of the site. */
  readonly showLegacyCompletion = input<boolean>();
  readonly showCompletion = input(true, { transform: onByDefault });
  readonly showAvailability = input(true, { transform: onByDefault });
  readonly showExtra = input(true, { transform: onByDefault });
  readonly showDownloadStatus = input(true, { transform: onByDefault });
  readonly showIndentation = input(true, { transform: onByDefault });
  /** Whether the person looked at it last in the course. */
  readonly isLastViewed = input(false, { transform: booleanAttribute });

  /** Whether it shows only its name until it comes near the screen. For lists of hundreds. */
  readonly waits = input(false, { transform: booleanAttribute });

  readonly completionChanged = output<CoreCourseModuleCompletionData>();

  protected readonly isNear = signal(false);
  protected readonly indented = computed(
    () => this.showIndentation() && this.module().indent > 0 && this.canIndent(),
  );
  protected readonly modNameTranslated = computed(() =>
    CoreCourse.translateModuleName(this.module().modname, this.module().modplural),
  );
  protected readonly isLegacy = computed(
    () =>
      this.showLegacyCompletion() ??
      CoreConstants.CONFIG.uselegacycompletion ??
      !CoreSites.getCurrentSite()?.isVersionGreaterEqualThan('3.11'),
  );
  protected readonly download = signal<DownloadButtonState | undefined>(undefined);

  /** Most courses do. */
  private readonly canIndent = signal(true);
  private readonly isManualCompletionAlwaysShown = signal(false);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly changeDetector = inject(ChangeDetectorRef);
  private readonly injector = inject(Injector);
  /** What the handler told of the module when it was last looked at. */
  private shownData: unknown[] = [];
  private stopWaiting?: () => void;

  ngOnInit(): void {
    if (this.waits()) {
      this.stopWaiting = whenNearScreen(this.element, () => this.drawFirst());
    } else {
      this.drawFirst();
    }
  }

  /** After a refresh, another record stands for the same module. */
  ngOnChanges({ module }: SimpleChanges): void {
    if (module && this.isNear()) {
      this.draw();
    }
  }

  ngOnDestroy(): void {
    this.stopWaiting?.();
    this.module().handlerData?.onDestroy?.();
    this.download()?.stop();
  }

  protected get isShown(): boolean {
    const { handlerData, visibleoncoursepage } = this.module();

    return !!handlerData && visibleoncoursepage !== 0;
  }

  protected get plainTitle(): string {
    return CoreText.cleanTags(this.module().handlerData?.title ?? '');
  }

  protected get hasView(): boolean {
    return !this.isText && CoreCourse.moduleHasView(this.module());
  }

  /** Whether it is no entry, but a text between others. Its title is that text. */
  protected get isText(): boolean {
    return !!this.module().handlerData?.hasCustomCmListItem;
  }

  protected get description(): string | undefined {
    return this.isText ? this.module().handlerData?.title : this.module().description;
  }

  /** Whether the person can't use it, or others can't. */
  protected get isDimmed(): boolean {
    const { visible, uservisible } = this.module();

    return visible === 0 || uservisible === false;
  }

  protected get canOpen(): boolean {
    return !!this.module().handlerData?.action && this.module().uservisible !== false;
  }

  protected get button(): CoreCourseModuleButton | undefined {
    const { button, buttons, spinner } = this.module().handlerData ?? {};
    const shown = button ?? buttons?.[0];

    return shown?.hidden || spinner ? undefined : shown;
  }

  protected get showManualCompletion(): boolean {
    return this.showCompletionConditions() || this.isManualCompletionAlwaysShown();
  }

  protected get hasCompletion(): boolean {
    const { completiondata, uservisible } = this.module();

    return (
      !!completiondata &&
      uservisible !== false &&
      (!completiondata.isautomatic || completiondata.details.length > 0) &&
      this.showCompletion() &&
      this.showManualCompletion
    );
  }

  protected moduleClicked(event: Event): void {
    const module = this.module();
    if (CoreCourseHelper.canUserViewModule(module, this.section())) {
      module.handlerData?.action?.(event, module, module.course);
    }
  }

  /** What lies above the button that fills the card, such as the description, opens the module, too. */
  protected cardClicked(event: Event): void {
    const isSelecting = getSelection()?.isCollapsed === false;
    const canOpen = this.hasView && this.canOpen;
    if (canOpen && !isSelecting && !(event.target as Element).closest(CONTROLS)) {
      this.moduleClicked(event);
    }
  }

  protected buttonClicked(event: Event, button: CoreCourseModuleButton): void {
    event.preventDefault();
    event.stopPropagation();
    button.action(event, this.module(), this.module().course);
  }

  protected changeCompletion(completion: CoreCourseModuleCompletionData): void {
    this.module().completiondata = completion;
    this.completionChanged.emit(completion);
  }

  private drawFirst(): void {
    this.isNear.set(true);
    this.draw();
    afterEveryRender({ read: () => this.followHandler() }, { injector: this.injector });
  }

  /** Handlers change their records in place, whenever they like. */
  private followHandler(): void {
    const data = fieldsOf(this.module());
    const { shownData } = this;
    if (
      data.length !== shownData.length ||
      data.some((value, index) => value !== shownData[index])
    ) {
      this.shownData = data;
      this.changeDetector.markForCheck();
    }
  }

  private draw(): void {
    this.shownData = fieldsOf(this.module());
    this.start().catch((error) =>
      CoreLogger.getInstance('CoreCourseModule').warn('An activity is shown in part', error),
    );
  }

  private async start(): Promise<void> {
    const module = this.module();
    if (this.showDownloadStatus() && module.handlerData?.showDownloadButton) {
      if (!this.download()) {
        this.download.set(moduleDownload(this.module, (status) => this.noteDownload(status)));
      }
      this.download()!.follow();
    }
    await this.findManualCompletion();
    if (module.indent > 0) {
      const site = CoreSites.getRequiredCurrentSite();
      this.canIndent.set(await CoreCourse.isCourseIndentationEnabled(site, module.course));
    }
  }

  /** What comes to this device may be opened, and marked as done, right here. */
  private noteDownload(status: DownloadStatus): void {
    this.module().handlerData?.updateStatus?.(status);
    // Where the course shows conditions, the mark is there anyway.
    if (!this.showCompletionConditions()) {
      void CoreUtils.ignoreErrors(this.findManualCompletion());
    }
  }

  private async findManualCompletion(): Promise<void> {
    this.isManualCompletionAlwaysShown.set(
      await CoreCourseModuleDelegate.manualCompletionAlwaysShown(this.module()),
    );
  }
}

/** What the handler tells of the module, and of the button beside it. */
function fieldsOf({ handlerData: data }: CoreCourseModuleData): unknown[] {
  return [data, data?.button ?? data?.buttons?.[0]].flatMap((record) =>
    Object.values(record ?? {}),
  );
}
