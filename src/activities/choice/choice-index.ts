import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseActivityComponent } from '@/course/module/activity';
import { CoreCourseActivityComponentBase } from '@/course/module/activity-base';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreUtils } from '@/services/util/utils';
import { CoreChartComponent } from '@/ui/chart/chart';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { CoreUserLinkDirective } from '@/ui/user/user-link';
import type {
  AddonModChoiceOption,
  AddonModChoiceRecord,
  AddonModChoiceResult,
} from './choice.contract';
import { AddonModChoice } from './choice-service';
import { AddonModChoiceSync, CHOICE_ANSWER } from './choice-sync';

type ShownResult = AddonModChoiceResult & { expanded?: boolean };

/** A choice: its options, what the person has chosen, and what the others have. */
@Component({
  selector: 'addon-mod-choice-index',
  templateUrl: './choice-index.html',
  styleUrl: './choice-index.scss',
  imports: [
    CoreChartComponent,
    CoreCourseActivityComponent,
    CoreFormatTextComponent,
    CoreNoticeComponent,
    CoreUserAvatarComponent,
    CoreUserLinkDirective,
    FormsModule,
    IonButton,
    IonCheckbox,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonRadio,
    IonRadioGroup,
    NgTemplateOutlet,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModChoiceIndexComponent extends CoreCourseActivityComponentBase {
  readonly syncService = AddonModChoiceSync;

  /** Those of the chart. */
  protected readonly colors = CoreChartComponent.backgroundColors;

  choice?: AddonModChoiceRecord;
  options: (AddonModChoiceOption & { disabled: boolean; isFull: boolean })[] = [];
  selectedOption: { id?: number } = {};
  results?: ShownResult[];
  data: number[] = [];
  labels: string[] = [];

  /** It opens later. */
  showPreview = false;
  canEdit = false;
  canDelete = false;
  publishInfo = '';

  canSave(): boolean {
    return this.getSelection().length > 0;
  }

  async save(): Promise<void> {
    await this.answer(this.getSelection());
  }

  async delete(): Promise<void> {
    const isSure = CoreDomUtils.showDeleteConfirm('addon.mod_choice.confirmremove');
    if (await CoreUtils.promiseWorks(isSure)) {
      await this.answer([]);
    }
  }

  toggle(result: ShownResult): void {
    result.expanded = !result.expanded;
  }

  protected override getInput(): number[] | undefined {
    return this.canEdit ? this.getSelection() : undefined;
  }

  protected async fetchContent(): Promise<void> {
    const choice = await AddonModChoice.getChoice(this.componentId);
    const unsent = await this.getUnsent(CHOICE_ANSWER);
    const answer = choice.options.filter(({ checked }) => checked).map(({ id }) => id);
    const saved = unsent?.optionids ?? answer;
    const now = CoreTimeUtils.timestamp();
    const isOpen = now >= (choice.timeopen ?? 0) && now < (choice.timeclose ?? Infinity);
    this.choice = choice;
    this.showPreview = now < (choice.timeopen ?? 0);
    this.canEdit = isOpen && (choice.allowupdate || !answer.length);
    this.canDelete = this.canEdit && saved.length > 0;
    const selection = this.canEdit ? await this.fillWith(saved) : saved;
    this.publishInfo = this.canEdit || this.showPreview ? publishInfoOf(choice) : '';

    this.options = choice.options.map((option) => {
      const isFull =
        choice.limitanswers && option.countanswers >= option.maxanswers && !option.checked;
      const checked = selection.includes(option.id);
      return { ...option, checked, isFull, disabled: isFull && !checked };
    });
    this.selectedOption = { id: selection[0] };

    const expanded = this.results?.filter((result) => result.expanded).map(({ id }) => id);
    this.results = choice.results?.map((result) => ({
      ...result,
      expanded: expanded?.includes(result.id),
    }));
    this.data = choice.results?.map(({ numberofuser }) => numberofuser) ?? [];
    this.labels = choice.results?.map(({ text }) => text) ?? [];
  }

  private getSelection(): number[] {
    const { id: selected } = this.selectedOption;
    const isSelected = ({ id, checked }: AddonModChoiceOption) =>
      this.choice?.allowmultiple ? checked : id === selected;

    return this.options.filter(isSelected).map(({ id }) => id);
  }

  private async answer(optionids: number[]): Promise<void> {
    const names = this.options.filter(({ id }) => optionids.includes(id)).map(({ text }) => text);
    const result = await this.saveWork(CHOICE_ANSWER, { data: { optionids, names } });
    if (!result) {
      // Others may have taken the last places.
      await AddonModChoice.invalidateContent(this.componentId, undefined, this.siteId);
      await this.loadAgain();
    }
  }
}

/** What people should know of the results before they answer. */
function publishInfoOf({ showresults, publish }: AddonModChoiceRecord): string {
  if (showresults === 'never') {
    return 'addon.mod_choice.resultsnever';
  }

  return publish ? 'addon.mod_choice.resultswithnames' : 'addon.mod_choice.resultsanonymous';
}
