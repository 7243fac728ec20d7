import { ChangeDetectionStrategy, Component, computed, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreChartComponent } from '@/ui/chart/chart';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import type { AddonModFeedbackAnalysedItem, AddonModFeedbackRecord } from '../feedback.contract';

/** So many texts show before somebody asks for all. */
const FIRST_TEXTS = 5;

/** What all have answered to a question: as a chart, or in their words. */
@Component({
  selector: 'addon-mod-feedback-analysed-item',
  template: `
    <h2>
      @if (feedback().autonumbering && item().itemnumber) {
        {{ item().itemnumber }}.
      }
      <core-format-text [text]="item().name" />
    </h2>
    <p>{{ 'addon.mod_feedback.answered' | translate: { $a: item().answered } }}</p>
    @if (item().average !== undefined) {
      <p>{{ 'addon.mod_feedback.average' | translate }}: {{ item().average }}</p>
    }
    @if (item().answered) {
      @if (item().counts) {
        <core-chart
          contextLevel="module"
          [contextInstanceId]="feedback().coursemodule"
          [courseId]="feedback().course"
          [data]="data()"
          [height]="220"
          [labels]="labels()"
          [legend]="item().typ !== 'numeric'"
          [type]="isPartOfWhole() ? 'pie' : 'bar'"
        />
      }
      <ul>
        @for (text of texts(); track $index) {
          <li>{{ text }}</li>
        }
      </ul>
      @if (texts().length < (item().texts?.length ?? 0)) {
        <ion-button fill="clear" (click)="showsAll.set(true)">
          {{ 'addon.mod_feedback.showall' | translate: { $a: item().texts!.length } }}
        </ion-button>
      }
    }
  `,
  styles: `
    :host {
      display: block;
    }
    core-format-text {
      display: inline;
    }
    p {
      margin: var(--space-1) 0 0;
      color: var(--text-quiet);
      font-size: var(--text-small);
    }
    core-chart {
      margin-block-start: var(--space-4);
    }
    ul {
      margin: var(--space-2) 0 0;
      padding: 0;
      list-style: none;
    }
    li {
      padding-block: var(--space-3);
      border-block-end: var(--hairline);
      overflow-wrap: anywhere;
      white-space: pre-line;
    }
  `,
  imports: [CoreChartComponent, CoreFormatTextComponent, IonButton, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModFeedbackAnalysedItemComponent {
  readonly item = input.required<AddonModFeedbackAnalysedItem>();
  readonly feedback = input.required<AddonModFeedbackRecord>();

  protected readonly showsAll = signal(false);
  protected readonly data = computed(() => this.item().counts?.map(({ count }) => count) ?? []);
  protected readonly labels = computed(() => this.item().counts?.map(({ label }) => label) ?? []);
  /** Everybody has chosen one of them. */
  protected readonly isPartOfWhole = computed(() => {
    const { typ, display } = this.item();

    return typ === 'multichoice' && display !== 'checkboxes';
  });
  protected readonly texts = computed(() =>
    (this.item().texts ?? []).slice(0, this.showsAll() ? undefined : FIRST_TEXTS),
  );
}
