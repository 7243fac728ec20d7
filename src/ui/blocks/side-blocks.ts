import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  Input,
  OnInit,
  viewChildren,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourse } from '@/services/course/course';
import { CoreCoursesDashboard } from '@/services/course/dashboard';
import type { CoreServerBlock } from '@/services/delegates/blocks/block-delegate';
import { CoreReadFailure } from '@/services/dialogs/read-failure';
import { UiModals } from '@/services/dialogs/ui-overlays';
import { CoreDom } from '@/services/util/dom';
import { CoreWait } from '@/services/util/wait';
import { CoreEmptyBoxComponent } from '../empty-box/empty-box';
import { CoreLoadErrorComponent } from '../load-error/load-error';
import { CoreLoadingComponent } from '../loading/loading';
import { CoreBlockComponent } from './block';
import { CoreBlockHelper } from './block-helper';

/** Blocks read their handlers first, so the one to begin with takes a moment to appear. */
const APPEARS_WITHIN = 5000;
const SETTLES_WITHIN = 200;

/** The blocks that have no room on the page itself. */
@Component({
  selector: 'core-block-side-blocks',
  templateUrl: './side-blocks.html',
  imports: [
    CoreBlockComponent,
    CoreEmptyBoxComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonRefresher,
    IonRefresherContent,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreBlockSideBlocksComponent implements OnInit {
  /** "course" for the blocks of a course, "user" for those of the person's own pages. */
  @Input({ required: true }) contextLevel!: string;
  /** The id of the course or of the person. */
  @Input({ required: true }) instanceId!: number;
  /** The block to scroll to. */
  @Input() initialBlockInstanceId?: number;
  /** Which of the person's pages; the dashboard when absent. */
  @Input() myDashboardPage?: string;

  loaded = false;
  blocks: CoreServerBlock[] = [];

  protected readonly failure = new CoreReadFailure();

  private readonly shownBlocks = viewChildren(CoreBlockComponent);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  async ngOnInit(): Promise<void> {
    await this.loadContent();
    await this.focusInitialBlock();
  }

  protected async doRefresh(refresher: HTMLIonRefresherElement): Promise<void> {
    await Promise.allSettled([
      this.isCourse
        ? CoreCourse.invalidateCourseBlocks(this.instanceId)
        : CoreCoursesDashboard.invalidateDashboardBlocks(this.myDashboardPage),
      ...this.shownBlocks().map((block) => block.invalidate()),
    ]);
    await this.loadContent();
    await refresher.complete();
  }

  protected closeModal(): void {
    void UiModals.dismiss();
  }

  private get isCourse(): boolean {
    return this.contextLevel === 'course';
  }

  protected async loadContent(): Promise<void> {
    try {
      this.blocks = (await this.readBlocks()).filter(
        ({ name, contents }) => name !== 'html' || !CoreDom.htmlIsBlank(contents?.content),
      );
      this.failure.clear();
    } catch (error) {
      this.failure.tell(error, { hasContent: this.blocks.length > 0 });
    }
    this.loaded = true;
  }

  private async readBlocks(): Promise<CoreServerBlock[]> {
    if (this.isCourse) {
      return CoreBlockHelper.getCourseBlocks(this.instanceId);
    }
    const { sideBlocks } = await CoreCoursesDashboard.getDashboardBlocks(
      undefined,
      undefined,
      this.myDashboardPage,
    );

    return sideBlocks;
  }

  private async focusInitialBlock(): Promise<void> {
    const selector = `#block-${this.initialBlockInstanceId}`;
    if (this.blocks.some(({ instanceid }) => instanceid === this.initialBlockInstanceId)) {
      const isThere = () => !!this.element.querySelector(selector);
      await CoreWait.waitFor(isThere, { timeout: APPEARS_WITHIN });
      await CoreWait.wait(SETTLES_WITHIN);
      CoreDom.scrollToElement(this.element, selector, { addYAxis: -10 });
    }
  }
}
