import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  input,
  OnChanges,
  OnInit,
  type Type,
  viewChild,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreCourseRecord } from '@/services/course/course.contract';
import type { CoreCourseModuleData, CoreCourseSectionData } from '@/services/course/course-data';
import type { CoreCourseFormatView } from '@/services/delegates/courses/course-format-delegate';
import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';
import { CoreDynamicComponent } from '@/ui/dynamic-component/dynamic-component';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreCourseModuleComponent } from '../module/module-item';
import { CoreCourseUnsupportedModuleComponent } from '../module/unsupported-module';
import { findActivity } from './single-activity-handler';

/** What pages tell those inside them of their coming and going. */
const PAGE_EVENTS = [
  'ionViewWillEnter',
  'ionViewDidEnter',
  'ionViewWillLeave',
  'ionViewDidLeave',
] as const;

/** The main component of an activity, as far as the page around it knows it. */
type ActivityView = CoreCourseFormatView &
  Partial<Record<(typeof PAGE_EVENTS)[number], () => void>>;

/** The contents of a course that is one activity: the activity itself, or why it can't be used here. */
@Component({
  selector: 'core-course-format-single-activity',
  template: `
    @if (!module) {
      <core-empty-box
        icon="fas-box-open"
        [message]="'core.course.nocontentavailable' | translate"
      />
    } @else if (component) {
      <core-dynamic-component [component]="component" [data]="data" />
    } @else if (module.uservisible === false) {
      <core-course-module [module]="module" />
    } @else if (isKnown) {
      <core-course-unsupported-module [module]="module" />
    }
  `,
  styles:
    'core-course-module { max-width: var(--list-width); margin: var(--space-4) auto; padding-inline: var(--space-4) }',
  imports: [
    CoreCourseModuleComponent,
    CoreCourseUnsupportedModuleComponent,
    CoreDynamicComponent,
    CoreEmptyBoxComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCourseFormatSingleActivityComponent
  implements CoreCourseFormatView, OnChanges, OnInit
{
  readonly course = input.required<CoreCourseRecord>();
  readonly sections = input.required<CoreCourseSectionData[]>();

  protected module?: CoreCourseModuleData;
  protected component?: Type<ActivityView>;
  protected data: Record<string, unknown> = {};
  protected isKnown = false;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly shown = viewChild<CoreDynamicComponent<ActivityView>>(CoreDynamicComponent);

  ngOnInit(): void {
    const page = this.element.closest('.ion-page');
    for (const name of PAGE_EVENTS) {
      page?.addEventListener(name, () => this.shown()?.instance?.[name]?.());
    }
  }

  async ngOnChanges(): Promise<void> {
    const module = findActivity(this.sections());
    this.module = module;
    this.data = { module, courseId: this.course().id };
    // Nobody gets past a restriction by way of the course.
    this.component =
      module && module.uservisible !== false
        ? ((await CoreCourseModuleDelegate.getMainComponent(module.modname)) as Type<ActivityView>)
        : undefined;
    this.isKnown = true;
  }

  async canLeave(): Promise<boolean> {
    return (await this.shown()?.instance?.canLeave?.()) ?? true;
  }

  async doRefresh(): Promise<void> {
    await this.shown()?.instance?.doRefresh?.();
  }
}
