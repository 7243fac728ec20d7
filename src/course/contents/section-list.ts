import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  Injector,
  input,
  OnChanges,
  signal,
  type SimpleChanges,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreCourseRecord } from '@/services/course/course.contract';
import type { CoreCourseModuleData, CoreCourseSectionData } from '@/services/course/course-data';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { CoreCourses } from '@/services/course/courses';
import { modulesOf } from '@/services/course/sections';
import { CoreCourseFormatDelegate } from '@/services/delegates/courses/course-format-delegate';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreWait } from '@/services/util/wait';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreNavBarButtonsComponent } from '@/ui/navbar-buttons/navbar-buttons';
import type { CourseIndexChoice } from './course-index';
import { CoreCourseSectionComponent } from './course-section';
import { readDisplay, storeDisplay } from './display-choices';
import { firstScreenOf } from './first-screen';
import { logCourseView } from './log-view';
import { prepareModules } from './prepare-modules';

const DRAWN_WITHIN = 3000;

/** The sections of a course: all of them below each other, or one at a time. */
@Component({
  selector: 'core-course-section-list',
  templateUrl: './section-list.html',
  styleUrl: './section-list.scss',
  imports: [
    CoreCourseSectionComponent,
    CoreEmptyBoxComponent,
    CoreFormatTextComponent,
    CoreNavBarButtonsComponent,
    IonButton,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreCourseSectionListComponent implements OnChanges {
  readonly course = input.required<CoreCourseRecord>();
  readonly sections = input.required<CoreCourseSectionData[]>();
  /** How the person likes to see the course; read here when absent. */
  readonly display = input<Awaited<ReturnType<typeof readDisplay>>>();
  /** What to show first: a section by its id or its number, at any depth. */
  readonly initialSectionId = input<number>();
  readonly initialSectionNumber = input<number>();

  protected readonly isReady = signal(false);
  /** The general section at the top has no heading worth showing when it is empty. */
  protected readonly listed = computed(() =>
    this.sections().filter(({ hasContent, section }) => hasContent || section > 0),
  );
  protected readonly currentId = signal<number | undefined>(undefined);
  protected readonly lastViewedId = signal<number | undefined>(undefined);
  /** The ids of the sections that the person has closed; kept on this device. */
  protected readonly collapsed = signal<number[]>([]);
  /** Whether one section shows at a time, and which. */
  protected readonly showsOne = signal(false);
  protected readonly selectedId = signal<number | undefined>(undefined);
  protected readonly shown = computed(() =>
    this.showsOne() ? this.listed().filter(({ id }) => id === this.selectedId()) : this.listed(),
  );
  /** What people see first is drawn at once. */
  protected readonly firstScreen = computed(() =>
    firstScreenOf(this.shown(), this.selectedId(), this.collapsed()),
  );
  protected readonly canDownload = !CoreCourses.isDownloadCourseDisabledInSite();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);

  async ngOnChanges(changes: SimpleChanges): Promise<void> {
    const { initialSectionId, initialSectionNumber } = changes;
    const sections = this.sections();
    const current = CoreCourseFormatDelegate.getCurrentSection(this.course(), this.listed());
    this.currentId.set(current?.id);
    const display = this.display() ?? (await readDisplay(this.course().id));
    this.lastViewedId.set(display.lastViewedId);

    if (!this.isReady()) {
      this.collapsed.set(display.collapsed);
      this.showsOne.set(display.showsOne ?? !!this.course().onesectionperpage);
      const section = this.findInitialSection() ?? this.currentId() ?? this.findLastSection();
      this.select(section);
      // So that nothing moves away below a finger once it shows.
      await prepareModules(this.firstScreen());
      // A newer version prepares its own.
      if (sections === this.sections() && !this.isReady()) {
        this.isReady.set(true);
        await this.showSection(section);
      }
    } else if (initialSectionId || initialSectionNumber) {
      await this.showSection(this.findInitialSection());
    }
  }

  protected get previous(): CoreCourseSectionData | undefined {
    return this.listed()[this.selectedIndex - 1];
  }

  protected get next(): CoreCourseSectionData | undefined {
    return this.listed()[this.selectedIndex + 1];
  }

  protected async toggleSection(id: number): Promise<void> {
    this.collapsed.update((collapsed) =>
      collapsed.includes(id) ? collapsed.filter((other) => other !== id) : [...collapsed, id],
    );
    await this.storeDisplay();
  }

  protected async openIndex(): Promise<void> {
    const { CoreCourseCourseIndexComponent } = await import('./course-index');
    const showsOne = signal(this.showsOne());
    const choice = await CoreModals.openSideModal<CourseIndexChoice>({
      component: CoreCourseCourseIndexComponent,
      componentProps: {
        sections: this.listed(),
        currentId: this.currentId(),
        selectedId: this.showsOne() ? this.selectedId() : undefined,
        showsOne,
      },
    });
    // It closes, too, when another page opens, maybe that of another account.
    if (!(await CoreNavigator.isInSight(this.element))) {
      return;
    }
    const isOtherDisplay = showsOne() !== this.showsOne();
    if (isOtherDisplay) {
      this.showsOne.set(showsOne());
      await this.storeDisplay();
    }
    if (choice?.module) {
      await this.openModule(choice.module);
    } else if (choice || isOtherDisplay) {
      await this.showSection(choice?.sectionId ?? this.selectedId());
    }
  }

  /** Shows a section, also one inside another, with the way to it open. */
  protected async showSection(id?: number): Promise<void> {
    const { section, parents } = this.find(id);
    if (section) {
      await prepareModules([parents[0] ?? section]);
    }
    this.select(id);
    if (!section) {
      return;
    }

    const isAtTop = section === this.shown()[0];
    afterNextRender(() => this.scrollTo(section.id, isAtTop), { injector: this.injector });
    if (this.showsOne()) {
      void logCourseView(this.course().id, this.course(), section.section);
    }
  }

  private find(id = 0) {
    return CoreCourseHelper.findSection(this.listed(), { id });
  }

  /** Opens the way to a section. */
  private select(id?: number): void {
    const { section, parents } = this.find(id);
    const around = [...parents, ...(section ? [section] : [])];
    this.selectedId.update((selected) => around[0]?.id ?? selected ?? this.listed()[0]?.id);
    this.collapsed.update((collapsed) =>
      collapsed.filter((other) => around.every((entry) => entry.id !== other)),
    );
  }

  private get selectedIndex(): number {
    return this.listed().findIndex(({ id }) => id === this.selectedId());
  }

  private async openModule(module: CoreCourseModuleData): Promise<void> {
    await CoreCourseHelper.openModule(module, this.course().id, { sectionId: module.section });
  }

  private findInitialSection(): number | undefined {
    const number = this.initialSectionNumber();

    return (
      this.initialSectionId() ||
      CoreCourseHelper.flattenSections(this.listed()).find(({ section }) => section === number)?.id
    );
  }

  /** Whoever sees one section at a time goes on where they were. */
  private findLastSection(): number | undefined {
    const isLast = ({ id }: CoreCourseModuleData) => id === this.lastViewedId();

    return this.showsOne() ? modulesOf(this.listed()).find(isLast)?.section : undefined;
  }

  private async storeDisplay(): Promise<void> {
    await storeDisplay(this.course().id, {
      collapsed: this.collapsed(),
      showsOne: this.showsOne(),
    });
  }

  private async scrollTo(sectionId: number, isAtTop: boolean): Promise<void> {
    if (isAtTop) {
      await this.element.closest<HTMLIonContentElement>('ion-content')?.scrollToTop?.();
      return;
    }
    // One inside another is there once that one is drawn.
    const find = () => this.element.querySelector(`#core-section-${sectionId}`);
    await CoreWait.waitFor(() => !!find(), { timeout: DRAWN_WITHIN });
    find()?.scrollIntoView();
  }
}
