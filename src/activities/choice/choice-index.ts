import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, signal } from '@angular/core';
import { FormGroup, ReactiveFormsModule } from '@angular/forms';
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
import { CoreActivityAnswerBase } from '@/course/module/answer-base';
import { CoreCourseLeftOverComponent } from '@/course/module/left-over';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import type { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { readTime, SiteClock } from '@/services/time/site-clock';
import { CoreUtils } from '@/services/util/utils';
import { CoreChartComponent } from '@/ui/chart/chart';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { field } from '@/ui/item-editor/field';
import { CoreItemFormComponent } from '@/ui/item-editor/item-form';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { CoreUserLinkDirective } from '@/ui/user/user-link';
import type {
  AddonModChoiceOption,
  AddonModChoiceRecord,
  AddonModChoiceResult,
} from './choice.contract';
import { AddonModChoice } from './choice-service';
import { AddonModChoiceSync, CHOICE_ANSWER, type ChoiceAnswer } from './choice-sync';

/** What the screen shows of a choice. */
interface ShownChoice {
  choice: AddonModChoiceRecord;
  /** What the site has of the person's. */
  answer: Pick<ChoiceAnswer, 'optionids'>;
  options: (AddonModChoiceOption & { isFull: boolean })[];
  /** It opens later. */
  showPreview: boolean;
  canEdit: boolean;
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
    CoreCourseLeftOverComponent,
    CoreFormatTextComponent,
    CoreItemFormComponent,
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
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModChoiceIndexComponent extends CoreActivityAnswerBase<
  Pick<ChoiceAnswer, 'optionids'>,
  ChoiceAnswer,
  ShownChoice
> {
  readonly syncService = AddonModChoiceSync;

  protected readonly work = CHOICE_ANSWER;
  protected readonly form = new FormGroup({ optionids: field<number[]>([]) });
  protected readonly editor = this.editorOf(this.form);
  /** The options that are picked now. */
  protected readonly selection = computed(() => this.editor.input().optionids);
  /** What the person has chosen. */
  protected readonly chosen = computed(() => this.saved()?.optionids ?? []);
  /** Those of the chart. */
  protected readonly colors = CoreChartComponent.backgroundColors;
  private clock!: SiteClock;
  /** The options of which people see who has chosen them. */
  protected readonly expanded = signal<number[]>([]);

  canSave(): boolean {
    return this.selection().length > 0;
  }

  async save(): Promise<void> {
    await this.saveForm();
  }

  async delete(): Promise<void> {
    const isSure = CoreDomUtils.showDeleteConfirm('addon.mod_choice.confirmremove');
    if (await CoreUtils.promiseWorks(isSure)) {
      const optionids = this.selection();
      this.select([]);
      if (!(await this.saveForm())) {
        this.select(optionids);
      }
    }
  }

  toggle({ id }: AddonModChoiceResult): void {
    this.expanded.update((expanded) =>
      expanded.includes(id) ? expanded.filter((other) => other !== id) : [...expanded, id],
    );
  }

  /** Whether others have all its places. Whoever has picked it can still give it up. */
  protected isTaken({ id, isFull }: ShownChoice['options'][number]): boolean {
    return isFull && !this.selection().includes(id);
  }

  protected select(optionids: number[]): void {
    this.form.setValue({ optionids });
  }

  protected pick(option: AddonModChoiceOption, isPicked: boolean): void {
    const options = this.content()!.options.map(({ id }) => id);
    const isSelected = (id: number) =>
      id === option.id ? isPicked : this.selection().includes(id);
    this.select(options.filter(isSelected));
  }

  protected toInput({ optionids }: ChoiceAnswer) {
    return { optionids };
  }

  protected toData({ optionids }: Pick<ChoiceAnswer, 'optionids'>): ChoiceAnswer {
    const chosen = this.content()!.options.filter(({ id }) => optionids.includes(id));

    return { optionids, names: chosen.map(({ text }) => text), time: this.clock.now };
  }

  protected async fetchContent(
    _refresh: boolean,
    readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<ShownChoice> {
    const { siteId } = this;
    // Together, so that a silent site is waited for once.
    const [choice, now] = await Promise.all([
      AddonModChoice.getChoice(this.componentId, { siteId, readingStrategy }),
      readTime(siteId),
    ]);
    this.clock = await SiteClock.of(siteId);
    const answer = {
      optionids: choice.options.filter(({ checked }) => checked).map(({ id }) => id),
    };
    const showPreview = now < (choice.timeopen ?? 0);
    const isOpen = !showPreview && now < (choice.timeclose ?? Infinity);
    const canEdit = isOpen && (choice.allowupdate || !answer.optionids.length);

    return {
      choice,
      answer,
      options: choice.options.map((option) => ({
        ...option,
        isFull:
          choice.limitanswers &&
          option.countanswers >= option.maxanswers &&
          !answer.optionids.includes(option.id),
      })),
      showPreview,
      canEdit,
      publishInfo: canEdit || showPreview ? publishInfoOf(choice) : '',
      data: choice.results?.map(({ numberofuser }) => numberofuser) ?? [],
      labels: choice.results?.map(({ text }) => text) ?? [],
    };
  }

  protected override async prepare({ answer, canEdit, showPreview }: ShownChoice): Promise<void> {
    await this.showForm(answer, canEdit || showPreview);
  }
}

/** What people should know of the results before they answer. */
function publishInfoOf({ showresults, publish }: AddonModChoiceRecord): string {
  if (showresults === 'never') {
    return 'addon.mod_choice.resultsnever';
  }

  return publish ? 'addon.mod_choice.resultswithnames' : 'addon.mod_choice.resultsanonymous';
}
