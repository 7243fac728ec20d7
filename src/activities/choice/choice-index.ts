import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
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

/** What the screen shows of a choice. */
interface ShownChoice {
  choice: AddonModChoiceRecord;
  options: (AddonModChoiceOption & { isFull: boolean; disabled: boolean })[];
  /** It opens later. */
  showPreview: boolean;
  canEdit: boolean;
  canDelete: boolean;
  /** The key of what people should know of the results before they answer. */
  publishInfo: string;
  /** Those of the chart. */
  data: number[];
  labels: string[];
}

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
export class AddonModChoiceIndexComponent extends CoreCourseActivityComponentBase<ShownChoice> {
  readonly syncService = AddonModChoiceSync;

  /** Those of the chart. */
  protected readonly colors = CoreChartComponent.backgroundColors;
  /** The options that are picked now. */
  protected readonly selection = signal<number[]>([]);
  /** The options of which people see who has chosen them. */
  protected readonly expanded = signal<number[]>([]);

  canSave(): boolean {
    return this.selection().length > 0;
  }

  async save(): Promise<void> {
    await this.answer(this.selection());
  }

  async delete(): Promise<void> {
    const isSure = CoreDomUtils.showDeleteConfirm('addon.mod_choice.confirmremove');
    if (await CoreUtils.promiseWorks(isSure)) {
      await this.answer([]);
    }
  }

  toggle({ id }: AddonModChoiceResult): void {
    this.expanded.update((expanded) =>
      expanded.includes(id) ? expanded.filter((other) => other !== id) : [...expanded, id],
    );
  }

  protected pick(option: AddonModChoiceOption, isPicked: boolean): void {
    const options = this.content()!.options.map(({ id }) => id);
    const isSelected = (id: number) =>
      id === option.id ? isPicked : this.selection().includes(id);
    this.selection.set(options.filter(isSelected));
  }

  protected override getInput(): number[] | undefined {
    return this.content()?.canEdit ? this.selection() : undefined;
  }

  protected async fetchContent(): Promise<ShownChoice> {
    const choice = await AddonModChoice.getChoice(this.componentId);
    const unsent = await this.getUnsent(CHOICE_ANSWER);
    const answer = choice.options.filter(({ checked }) => checked).map(({ id }) => id);
    const saved = unsent?.optionids ?? answer;
    const now = CoreTimeUtils.timestamp();
    const showPreview = now < (choice.timeopen ?? 0);
    const isOpen = !showPreview && now < (choice.timeclose ?? Infinity);
    const canEdit = isOpen && (choice.allowupdate || !answer.length);
    const selection = canEdit ? await this.fillWith(saved) : saved;
    this.selection.set(selection);

    return {
      choice,
      options: choice.options.map((option) => {
        const isFull =
          choice.limitanswers && option.countanswers >= option.maxanswers && !option.checked;

        return { ...option, isFull, disabled: isFull && !selection.includes(option.id) };
      }),
      showPreview,
      canEdit,
      canDelete: canEdit && saved.length > 0,
      publishInfo: canEdit || showPreview ? publishInfoOf(choice) : '',
      data: choice.results?.map(({ numberofuser }) => numberofuser) ?? [],
      labels: choice.results?.map(({ text }) => text) ?? [],
    };
  }

  private async answer(optionids: number[]): Promise<void> {
    const { options } = this.content()!;
    const names = options.filter(({ id }) => optionids.includes(id)).map(({ text }) => text);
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
