import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  OnChanges,
  OnDestroy,
  OnInit,
  output,
  signal,
  type SimpleChanges,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreCourseModuleData, CoreCourseSectionData } from '@/services/course/course-data';
import { sectionContentIsModule } from '@/services/course/sections';
import { CoreText } from '@/services/text/text';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { QuickTaps } from '@/ui/quick-taps';
import { CoreCourseModuleComponent } from '../module/module-item';
import { whenNearScreen } from '../module/near-screen';
import { isPrepared, prepareModules } from './prepare-modules';
import { CoreCourseSectionDownloadComponent } from './section-download';

interface SectionEntry {
  id: string;
  module?: CoreCourseModuleData;
  inner?: CoreCourseSectionData;
}

/** A section of a course with its activities, and with the sections inside it. */
@Component({
  selector: 'core-course-section',
  templateUrl: './course-section.html',
  styleUrl: './course-section.scss',
  imports: [
    CoreNoticeComponent,
    CoreCourseModuleComponent,
    CoreCourseSectionDownloadComponent,
    CoreFormatTextComponent,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[id]': '"core-section-" + section().id' },
})
export class CoreCourseSectionComponent implements OnChanges, OnInit, OnDestroy {
  readonly section = input.required<CoreCourseSectionData>();
  /** Whether people come for this section, so that it is drawn at once. */
  readonly isTarget = input(false, { transform: booleanAttribute });
  /** The ids of the sections of which only the name is shown. */
  readonly collapsed = input<number[]>([]);
  /** The section that matters now. */
  readonly currentId = input<number>();
  /** The module that the person looked at last. */
  readonly lastViewedId = input<number>();
  readonly canDownload = input(false, { transform: booleanAttribute });
  readonly showActivityDates = input(false, { transform: booleanAttribute });
  readonly showCompletionConditions = input(false, { transform: booleanAttribute });

  /** Somebody wants to open or close the section with this id. */
  readonly toggled = output<number>();

  /** So many are drawn at once; those after them wait, too. */
  protected readonly manyEntries = 20;
  protected readonly entries = signal<SectionEntry[]>([]);
  /** Until the section comes near the screen, only names are there. */
  protected readonly isNear = signal(false);
  /** One name in each line, which is as high as an activity. */
  protected readonly names = computed(() =>
    this.section()
      .contents.map(({ name }) => CoreText.cleanTags(name, { singleLine: true }))
      .join('\n'),
  );
  protected readonly plainName = computed(() =>
    CoreText.cleanTags(this.section().name, { singleLine: true }),
  );
  /** Without a name, there is nothing to open it by. */
  protected readonly isOpen = computed(() => {
    const { id, name } = this.section();

    return !name || !this.collapsed().includes(id);
  });

  private readonly taps = new QuickTaps();
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /** From then on, each version of the section is drawn: another one may come while the first is on its way. */
  private isWanted = false;
  private stopWaiting?: () => void;

  async ngOnChanges({ section }: SimpleChanges): Promise<void> {
    if (this.isWanted ? section : this.isTarget()) {
      await this.draw();
    }
  }

  ngOnInit(): void {
    if (!this.isWanted) {
      this.stopWaiting = whenNearScreen(this.element, () => void this.draw());
    }
  }

  ngOnDestroy(): void {
    this.stopWaiting?.();
  }

  protected toggle(tap: Event): void {
    if (!this.taps.isRepeated(tap)) {
      this.toggled.emit(this.section().id);
      this.taps.noteChange();
    }
  }

  /** Whoever moves on with the keyboard may be quicker than the screen. */
  protected async drawForKeyboard(): Promise<void> {
    if (!this.isNear()) {
      await this.draw();
    }
  }

  private async draw(): Promise<void> {
    this.isWanted = true;
    const section = this.section();
    // What is ready is drawn at once.
    if (!isPrepared([section])) {
      await prepareModules([section]);
    }
    if (section === this.section()) {
      this.entries.set(
        section.contents.map((entry) =>
          sectionContentIsModule(entry)
            ? { id: `module ${entry.id}`, module: entry }
            : { id: `section ${entry.id}`, inner: entry },
        ),
      );
      this.isNear.set(true);
    }
  }
}
