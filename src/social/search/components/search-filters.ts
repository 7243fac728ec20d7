import { ChangeDetectionStrategy, Component, Input, OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourses } from '@/services/course/courses';
import { CoreReadFailure } from '@/services/dialogs/read-failure';
import { UiModals } from '@/services/dialogs/ui-overlays';
import { CoreEvents } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import {
  CORE_SEARCH_GLOBAL_SEARCH_FILTERS_UPDATED,
  CoreSearchGlobalSearch,
} from '../global-search';
import type { CoreSearchGlobalSearchFilters } from '../search.contract';

interface Choice<Id> {
  id: Id;
  name: string;
  isChosen: boolean;
}

/** Chooses what to search, in a panel. Each change is told at once. Nothing chosen stands for everything. */
@Component({
  selector: 'core-search-global-search-filters',
  templateUrl: './search-filters.html',
  imports: [
    CoreFormatTextComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    IonButton,
    IonButtons,
    IonCheckbox,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonItem,
    IonList,
    IonListHeader,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { class: 'ion-page' },
})
export class CoreSearchGlobalSearchFiltersComponent implements OnInit {
  @Input() hideCourses = false;
  @Input() filters: CoreSearchGlobalSearchFilters = {};

  protected categories: Choice<string>[] = [];
  protected courses: Choice<number>[] = [];
  protected loaded = false;
  protected readonly failure = new CoreReadFailure('core.search.errorloadingfilters');
  private readonly siteId = CoreSites.getCurrentSiteId();

  ngOnInit(): Promise<void> {
    return this.load();
  }

  protected async load(): Promise<void> {
    const { courseIds = [], searchAreaCategoryIds = [] } = this.filters;
    this.loaded = false;
    try {
      const [categories, courses] = await Promise.all([
        CoreSearchGlobalSearch.getSearchAreaCategories(),
        this.hideCourses ? [] : CoreCourses.getUserCourses({ siteId: this.siteId }),
      ]);
      this.categories = categories.map(({ id, name }) => ({
        id,
        name,
        isChosen: searchAreaCategoryIds.includes(id),
      }));
      this.courses = courses.map(({ id, fullname }) => ({
        id,
        name: fullname,
        isChosen: courseIds.includes(id),
      }));
      this.failure.clear();
    } catch (error) {
      this.failure.tell(error);
    }
    this.loaded = true;
  }

  protected get hasChosen(): boolean {
    return [...this.categories, ...this.courses].some(({ isChosen }) => isChosen);
  }

  protected choose(choice: Choice<unknown>, isChosen: boolean): void {
    choice.isChosen = isChosen;
    this.tell();
  }

  protected chooseNone(): void {
    [...this.categories, ...this.courses].forEach((choice) => (choice.isChosen = false));
    this.tell();
  }

  protected closeModal(): void {
    void UiModals.dismiss();
  }

  private tell(): void {
    this.filters = {
      ...this.filters,
      searchAreaCategoryIds: idsOf(this.categories),
      ...(!this.hideCourses && { courseIds: idsOf(this.courses) }),
    };
    CoreEvents.trigger(CORE_SEARCH_GLOBAL_SEARCH_FILTERS_UPDATED, this.filters, this.siteId);
  }
}

function idsOf<Id>(choices: Choice<Id>[]): Id[] | undefined {
  const ids = choices.filter(({ isChosen }) => isChosen).map(({ id }) => id);

  return ids.length ? ids : undefined;
}
