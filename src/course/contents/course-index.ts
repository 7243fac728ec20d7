import { ChangeDetectionStrategy, Component, Input, OnInit, WritableSignal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleData, CoreCourseSectionData } from '@/services/course/course-data';
import { sectionContentIsModule, subsectionsOf } from '@/services/course/sections';
import { UiModals } from '@/services/dialogs/ui-overlays';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';

/** Where somebody wants to go. */
export interface CourseIndexChoice {
  sectionId?: number;
  module?: CoreCourseModuleData;
}

interface Entry {
  section: CoreCourseSectionData;
  /** How many sections are around it. */
  depth: number;
  modules: CoreCourseModuleData[];
  /** How many of its modules can be completed, and how many are. */
  total: number;
  done: number;
}

/** The table of contents of a course: its sections, each with its activities. */
@Component({
  selector: 'core-course-course-index',
  templateUrl: './course-index.html',
  styleUrl: './course-index.scss',
  imports: [
    CoreFormatTextComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonItem,
    IonTitle,
    IonToggle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCourseCourseIndexComponent implements OnInit {
  @Input({ required: true }) sections!: CoreCourseSectionData[];
  /** The section that matters now, and the one shown. */
  @Input() currentId?: number;
  @Input() selectedId?: number;
  /** Whether they want to see one section at a time, however they close this. */
  @Input({ required: true }) showsOne!: WritableSignal<boolean>;

  protected entries: Entry[] = [];
  /** The ids of the sections whose activities are listed. */
  protected open = new Set<number>();

  ngOnInit(): void {
    this.entries = this.sections.flatMap((section) => toEntries(section));
    this.open = new Set([this.selectedId ?? this.currentId ?? 0]);
  }

  protected toggle(id: number): void {
    if (!this.open.delete(id)) {
      this.open.add(id);
    }
  }

  protected close(choice?: CourseIndexChoice): void {
    void UiModals.dismiss(choice);
  }
}

function toEntries(section: CoreCourseSectionData, depth = 0): Entry[] {
  const modules = section.contents
    .filter(sectionContentIsModule)
    .filter((module) => module.visibleoncoursepage !== 0 && CoreCourse.moduleHasView(module));
  const tracked = modules.filter(({ completiondata }) => completiondata?.istrackeduser);
  const done = tracked.filter(({ completiondata }) => isDone(completiondata!.state)).length;

  return [
    { section, depth, modules, total: tracked.length, done },
    ...subsectionsOf(section).flatMap((inner) => toEntries(inner, depth + 1)),
  ];
}

/** A failed one isn't. */
const isDone = (state: number) => state === 1 || state === 2;
