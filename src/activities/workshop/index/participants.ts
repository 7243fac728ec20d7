import { ChangeDetectionStrategy, Component, computed, input, output, signal } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonNote } from '@ionic/angular/ion-note';
import { TranslatePipe } from '@ngx-translate/core';

import { type CoreGroupInfo, CoreGroups } from '@/services/course/groups';
import { CoreUtils } from '@/services/util/utils';
import { CoreGroupSelectorComponent } from '@/ui/form-controls/group-selector';
import { CoreLongListComponent } from '@/ui/list/long-list';
import { CoreNotSentComponent } from '@/ui/not-sent/not-sent';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import type { ShownWorkshop } from '../shown-workshop';

/** Who takes part in a workshop, for those who see all. */
@Component({
  selector: 'addon-mod-workshop-participants',
  template: `
    <div>
      <h2>{{ 'addon.mod_workshop.participants' | translate }}</h2>
      @if (hasGrades()) {
        <small class="text-quiet">{{ 'addon.mod_workshop.gradesinfo' | translate }}</small>
      }
    </div>
    <core-group-selector
      [groupInfo]="groupInfo()"
      [courseId]="workshop().course"
      [selected]="groupId()"
      (selectedChange)="chosenGroup.set($event ?? 0)"
    />
    <ion-list>
      <core-long-list [items]="people()" [rowHeight]="64">
        <ng-template let-person>
          <ion-item
            [button]="!!person.submissionid"
            [detail]="!!person.submissionid"
            (click)="person.submissionid && open.emit(person.submissionid)"
          >
            <core-user-avatar slot="start" [user]="person" [linkProfile]="false" />
            <ion-label>
              <h3>{{ person.fullname }}</h3>
              <p class="core-remarks">
                <span>{{
                  (person.submissionid
                    ? 'addon.mod_workshop.submitted'
                    : 'addon.mod_workshop.nosubmission'
                  ) | translate
                }}</span>
                @if (person.allocated) {
                  <span>{{ 'addon.mod_workshop.assessedcount' | translate: { $a: person } }}</span>
                }
              </p>
              @if (person.decision; as unsent) {
                <core-not-sent [of]="unsent" />
              }
            </ion-label>
            @if (person.grade !== undefined || person.gradinggrade !== undefined) {
              <ion-note slot="end">
                {{ formatGrade(person.grade) }} + {{ formatGrade(person.gradinggrade) }}
              </ion-note>
            }
          </ion-item>
        </ng-template>
      </core-long-list>
    </ion-list>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      gap: var(--space-3);
    }
    core-group-selector {
      padding-inline: 0;
    }
    ion-item {
      --padding-start: 0;
      --inner-padding-end: 0;
    }
  `,
  imports: [
    CoreGroupSelectorComponent,
    CoreLongListComponent,
    CoreNotSentComponent,
    CoreUserAvatarComponent,
    IonItem,
    IonLabel,
    IonList,
    IonNote,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModWorkshopParticipantsComponent {
  readonly workshop = input.required<ShownWorkshop>();
  readonly groupInfo = input<CoreGroupInfo>();

  /** Somebody wants to see a submission. */
  readonly open = output<number>();

  protected readonly chosenGroup = signal(0);
  protected readonly groupId = computed(() => {
    const info = this.groupInfo();

    return info ? CoreGroups.validateGroupId(this.chosenGroup(), info) : this.chosenGroup();
  });
  /** Those who have handed in something come first. */
  protected readonly people = computed(() => {
    const { participants = [], submissions } = this.workshop();
    const byId = new Map(submissions.map((submission) => [submission.id, submission]));

    return participants
      .filter(({ groups }) => !this.groupId() || groups.includes(this.groupId()))
      .map((person) => {
        const { decision, assessments = [] } = byId.get(person.submissionid) ?? {};

        return {
          ...person,
          decision: decision ?? assessments.find((each) => each.decision)?.decision,
        };
      })
      .sort((one, other) => Number(!one.submissionid) - Number(!other.submissionid));
  });
  protected readonly hasGrades = computed(() =>
    this.people().some(({ grade }) => grade !== undefined),
  );

  protected readonly formatGrade = (grade?: number) => CoreUtils.formatFloat(grade) || '–';
}
