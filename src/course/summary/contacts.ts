import { ChangeDetectionStrategy, Component, computed, input, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { CoreUserLinkDirective } from '@/ui/user/user-link';
import type { SummarisedCourse } from './read-summary';

/** From so many teachers on, their list is closed at first. */
const MANY_CONTACTS = 5;

/** The teachers of a course. */
@Component({
  selector: 'core-course-contacts',
  templateUrl: './contacts.html',
  styleUrl: './contacts.scss',
  imports: [
    CoreUserAvatarComponent,
    CoreUserLinkDirective,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreCourseContactsComponent {
  readonly contacts = input.required<NonNullable<SummarisedCourse['contacts']>>();
  /** For those who take part in it. */
  readonly courseId = input<number>();

  protected readonly isFoldable = computed(() => this.contacts().length >= MANY_CONTACTS);
  protected readonly contactsExpanded = signal(false);

  protected toggleContacts(): void {
    this.contactsExpanded.update((isExpanded) => !isExpanded);
  }
}
