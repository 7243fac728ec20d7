/*
 * Draws the picture of a course, or an icon on the course's colour when there is none. The colour
 * is loaded into the course record and copied from there to the host's styles. A picture that
 * fails is taken out of the same record, and put back once it can be loaded.
 */
import {
  booleanAttribute,
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  inject,
  input,
  OnChanges,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

import { type CoreColoredCourse, CoreCoursesHelper } from '@/services/course/courses-helper';
import { CoreColorHelper } from '@/services/styles/color-helper';
import { CoreExternalContentDirective } from '../external-content/external-content';
import { untilLoadable } from '../external-content/lost-media';

/** The picture of a course, or a cap on the colour of the course. */
@Component({
  selector: 'core-course-image',
  template: `
    @if (course().courseimage) {
      <img
        core-external-content
        [url]="course().courseimage"
        alt=""
        (error)="loadFallbackImage()"
      />
    } @else {
      <ion-icon name="fas-graduation-cap" aria-hidden="true" />
    }
  `,
  styleUrl: './course-image.scss',
  imports: [CoreExternalContentDirective, IonIcon],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: {
    '[class]': 'colorClass',
    '[class.fill-container]': 'fill()',
    '[class.has-picture]': '!!course().courseimage',
    '[style.--course-color]': 'color',
    '[style.--course-color-tint]': 'tint',
  },
})
export class CoreCourseImageComponent implements OnChanges {
  readonly course = input.required<CoreColoredCourse>();
  /** Covers the whole container. */
  readonly fill = input(false, { transform: booleanAttribute });

  protected color?: string;
  protected tint?: string;
  protected colorClass = '';

  private readonly changes = inject(ChangeDetectorRef);

  ngOnChanges(): void {
    void this.setCourseColor();
  }

  /** The record forgets the picture, so that other screens don't try it again. */
  protected async loadFallbackImage(): Promise<void> {
    const course = this.course();
    const { courseimage } = course;
    // Without the address, the template switches to the icon. The record is held in a constant,
    // since the input may bring another course during the wait below.
    course.courseimage = undefined;
    if (await untilLoadable(courseimage!)) {
      // An address that was set in the meantime wins over the old one.
      course.courseimage ??= courseimage;
      this.changes.markForCheck();
    }
  }

  private async setCourseColor(): Promise<void> {
    const course = this.course();
    await CoreCoursesHelper.loadCourseColorAndImage(course);
    // Loading may end after the input has changed, and a late answer for the former course must
    // not colour the present one.
    if (course !== this.course()) {
      return;
    }

    const { color, colorNumber } = course;
    this.color = color;
    this.tint = color && CoreColorHelper.lighter(color, 50);
    // The class is used only without a colour: number 3 gives `course-color-3`. Comparing with
    // undefined lets 0 count as a number, too.
    this.colorClass = !color && colorNumber !== undefined ? `course-color-${colorNumber}` : '';
  }
}
