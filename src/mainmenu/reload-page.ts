import { ChangeDetectionStrategy, Component, OnInit } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';

import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreLoadingComponent } from '@/ui/loading/loading';

/** Builds the main menu anew, as after a change of language: on the way here, all its pages go. */
@Component({
  selector: 'page-core-mainmenu-reload',
  template: '<ion-content><core-loading /></ion-content>',
  imports: [CoreLoadingComponent, IonContent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreMainMenuReloadPage implements OnInit {
  ngOnInit(): void {
    void CoreNavigator.navigate('/main', { reset: true });
  }
}
