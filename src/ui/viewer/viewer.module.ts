import { NgModule, provideAppInitializer } from '@angular/core';

import { CoreQRScan } from '@/services/device/qr-scan';
import { CoreContentViewer } from '@/services/dialogs/content-viewer';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreMainMenuTabRoutesModule } from '@/services/navigation/route-registries';

/** What shows texts, pages of the web and the camera's picture on demand. Each loads when it is first opened. */
@NgModule({
  imports: [
    CoreMainMenuTabRoutesModule.forChild([
      {
        path: 'viewer',
        loadChildren: () => import('./viewer-lazy.module').then((m) => m.CoreViewerLazyModule),
      },
    ]),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreContentViewer.registerTextViewer(async () => {
        const { CoreViewerTextComponent } = await import('./text-viewer');
        return CoreViewerTextComponent;
      });
      CoreQRScan.registerView(async (title) => {
        const { CoreViewerQRScannerComponent } = await import('./qr-scanner');
        return CoreModals.openModal<string>({
          component: CoreViewerQRScannerComponent,
          componentProps: { title },
          cssClass: 'core-modal-fullscreen',
        });
      });
    }),
  ],
})
export class CoreViewerModule {}
