import { Directive, OnInit, type Type, viewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { TranslatePipe } from '@ngx-translate/core';

// By its whole path, so that the compiler finds it for the pages of other rooms.
import { CoreActivityTitleComponent } from '@/course/module/activity-title';
import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreReadFailure } from '@/services/dialogs/read-failure';
import type { CorePageWithInput } from '@/services/navigation/leave-questions';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { readTime } from '@/services/time/site-clock';
import { CoreCollapsibleTitleDirective } from '@/ui/collapsible/collapsible-title';
import { CoreDynamicComponent } from '@/ui/dynamic-component/dynamic-component';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import type { CoreCourseResourceComponentBase } from './resource-base';

/** What the template of activity pages uses. */
export const ACTIVITY_PAGE_PARTS = [
  CoreActivityTitleComponent,
  CoreCollapsibleTitleDirective,
  CoreDynamicComponent,
  CoreFormatTextComponent,
  CoreLoadErrorComponent,
  CoreLoadingComponent,
  CorePageHeaderComponent,
  IonContent,
  IonRefresher,
  IonRefresherContent,
  TranslatePipe,
];

/**
 * The base of the pages of activities: the title, pulling to refresh, and the activity's main component. Most activities
 * need no page of their own, see `activityRoute`. A subclass names its component, and takes the template and the parts
 * from here:
 *
 *     @Component({
 *       selector: 'page-addon-mod-forum-index',
 *       templateUrl: '../../course/module/main-activity-page.html',
 *       styleUrl: '../../course/module/module-page.scss',
 *       imports: ACTIVITY_PAGE_PARTS,
 *       changeDetection: ChangeDetectionStrategy.Eager,
 *     })
 */
@Directive()
export abstract class CoreCourseModuleMainActivityPage<
  Main extends CoreCourseResourceComponentBase = CoreCourseResourceComponentBase,
>
  implements CorePageWithInput, OnInit
{
  readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  /** A copied address brings only the ids. */
  module = CoreNavigator.getRouteParam<CoreCourseModuleData>('module');
  title = this.module?.name ?? '';

  protected abstract readonly mainComponent: Type<Main>;
  /** Whether the main component fills the page by itself, as a list beside its items does. */
  protected readonly isList: boolean = false;
  /** Whether the name of the activity also stands above its content. Parts of it have titles of their own. */
  protected readonly hasLargeTitle: boolean = true;

  protected readonly failure = new CoreReadFailure('core.course.errorgetmodule');

  private readonly shown = viewChild<CoreDynamicComponent<Main>>(CoreDynamicComponent);

  async ngOnInit(): Promise<void> {
    if (!this.module) {
      await this.readModule();
    }
  }

  protected async readModule(): Promise<void> {
    this.failure.clear();
    // Assignments and choices need it next. Asked for now, it costs no second wait for a silent site.
    void readTime(CoreSites.getCurrentSiteId());
    try {
      const cmId = CoreNavigator.getRequiredRouteNumberParam('cmId');
      this.module = await CoreCourse.getModule(cmId, this.courseId);
      this.title = this.module.name;
    } catch (error) {
      this.failure.tell(error);
    }
  }

  /** The activity's main component, once it is there. */
  get activityComponent(): Main | undefined {
    return this.shown()?.instance;
  }

  /** What the main component gets. Subclasses add what else they were opened with. */
  protected get data(): Record<string, unknown> {
    return {
      module: this.module,
      courseId: this.courseId,
      dataRetrieved: (activity: { name?: string }) => this.updateData(activity),
    };
  }

  /** The activity tells its name, which may be newer than that of the module. */
  updateData({ name }: { name?: string }): void {
    this.title = name || this.title;
  }

  takesInput(): boolean {
    return this.activityComponent?.takesInput() ?? false;
  }

  async canLeave(): Promise<boolean> {
    return (await this.activityComponent?.canLeave()) ?? true;
  }

  ionViewWillEnter(): void {
    this.activityComponent?.ionViewWillEnter();
  }
  ionViewDidEnter(): void {
    this.activityComponent?.ionViewDidEnter();
  }
  ionViewWillLeave(): void {
    this.activityComponent?.ionViewWillLeave();
  }
  ionViewDidLeave(): void {
    this.activityComponent?.ionViewDidLeave();
  }
}
