import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, type Type } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { map } from 'rxjs';

import { CoreScreen } from '@/platform/screen';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreModals } from '@/services/dialogs/modals';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreUtils } from '@/services/util/utils';
import { CoreCollapsibleFooterDirective } from '@/ui/collapsible/collapsible-footer';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLinkDirective } from '@/ui/link/link';
import { pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CoreRefreshComponent } from '@/ui/page-content/refresh';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { CoreDataPrivacy, CoreDataPrivacyProvider } from './privacy';

const {
  DATAREQUEST_TYPE_EXPORT: EXPORT,
  DATAREQUEST_TYPE_DELETE: DELETE,
  DATAREQUEST_TYPE_OTHERS: OTHERS,
} = CoreDataPrivacyProvider;

const TYPES: Record<number, string> = {
  [EXPORT]: 'core.dataprivacy.requesttypeexport',
  [DELETE]: 'core.dataprivacy.requesttypedelete',
  [OTHERS]: 'core.dataprivacy.requesttypeothers',
};

/** By their numbers. */
const STATUSES: [text: string, color: string][] = [
  ['pending', 'tertiary'],
  ['preprocessing', 'tertiary'],
  ['awaitingapproval', 'tertiary'],
  ['approved', 'tertiary'],
  ['processing', 'tertiary'],
  ['complete', 'success'],
  ['cancelled', 'warning'],
  ['rejected', 'danger'],
  ['ready', 'success'],
  ['expired', 'secondary'],
  ['deleted', 'success'],
];

/** What somebody has asked about their data on the site, and the ways to ask more. */
@Component({
  selector: 'page-core-data-privacy-main',
  templateUrl: './privacy-page.html',
  styleUrl: './privacy-page.scss',
  imports: [
    CoreCollapsibleFooterDirective,
    CoreEmptyBoxComponent,
    CoreFormatDatePipe,
    CoreFormatTextComponent,
    CoreLinkDirective,
    CorePageContentComponent,
    CorePageHeaderComponent,
    CoreRefreshComponent,
    IonBadge,
    IonButton,
    IonContent,
    NgTemplateOutlet,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreDataPrivacyMainPage {
  protected readonly content = pageContent({
    read: async (options) => {
      const accessInfo = await CoreDataPrivacy.getAccessInformation(options);
      const requests = await CoreDataPrivacy.getDataRequests(options);

      return {
        accessInfo,
        requests: requests.map((request) => ({
          ...request,
          typeText: TYPES[request.type] ? Translate.instant(TYPES[request.type]) : request.typename,
          statusText: STATUSES[request.status]
            ? Translate.instant(`core.dataprivacy.status${STATUSES[request.status][0]}`)
            : request.statuslabel,
          color: STATUSES[request.status]?.[1],
          canCancel: CoreDataPrivacy.canCancelRequest(request),
        })),
      };
    },
    expire: (siteId) => CoreDataPrivacy.invalidateAll(siteId),
    seen: () => this.openWantedForm(),
    failureText: 'core.dataprivacy.errorfetching',
  });
  /** What people read who have asked for nothing yet, and what they can ask for. */
  protected readonly emptyText = computed(() => {
    const access = this.content.value()?.accessInfo;
    const { cancreatedatadownloadrequest: canExport, cancreatedatadeletionrequest: canDelete } =
      access ?? {};
    const hint = canExport ? (canDelete ? 'both' : 'export') : canDelete ? 'delete' : undefined;
    const keys = ['nopersonaldatarequests', ...(hint ? [`canask${hint}`] : [])];

    return keys.map((key) => Translate.instant(`core.dataprivacy.${key}`)).join(' ');
  });
  protected readonly isTablet = toSignal(
    CoreScreen.layoutObservable.pipe(map(() => CoreScreen.isTablet)),
    { initialValue: CoreScreen.isTablet },
  );

  async newRequest(createType?: number): Promise<void> {
    const { accessInfo } = this.content.value()!;
    const load = () => import('./new-request').then((m) => m.CoreDataPrivacyNewRequestComponent);
    await this.openForm(load, { accessInfo, createType });
  }

  async contactDPO(): Promise<void> {
    const load = () => import('./contact-dpo').then((m) => m.CoreDataPrivacyContactDPOComponent);
    await this.openForm(load);
  }

  protected async cancelRequest(id: number): Promise<void> {
    const title = Translate.instant('core.dataprivacy.cancelrequest');
    const text = Translate.instant('core.dataprivacy.cancelrequestconfirmation');
    if (!(await CoreUtils.promiseWorks(CoreDomUtils.showConfirm(text, title, title)))) {
      return;
    }
    const loading = await CoreLoadings.show();
    try {
      await CoreDataPrivacy.cancelDataRequest(id);
      await this.content.refresh();
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.dataprivacy.errorcancelling', true);
      // The site may have done it all the same, or know why it can't.
      await CoreUtils.ignoreErrors(CoreDataPrivacy.invalidateAll(this.content.siteId));
      await this.content.reread();
    } finally {
      await loading.dismiss();
    }
  }

  /** A link may lead to one of the forms. */
  private async openWantedForm(): Promise<void> {
    const type = CoreNavigator.getRouteNumberParam('createType');
    const access = this.content.value()!.accessInfo;
    if (
      (type === EXPORT && access.cancreatedatadownloadrequest) ||
      (type === DELETE && access.cancreatedatadeletionrequest)
    ) {
      await this.newRequest(type);
    } else if (type === OTHERS && access.cancontactdpo) {
      await this.contactDPO();
    }
  }

  private async openForm(
    load: () => Promise<Type<unknown>>,
    componentProps?: Record<string, unknown>,
  ): Promise<void> {
    if (await CoreModals.openModal<boolean>({ component: await load(), componentProps })) {
      const loading = await CoreLoadings.show();
      await this.content.refresh();
      await loading.dismiss();
    }
  }
}
