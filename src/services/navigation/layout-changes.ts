import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';

import { CoreScreenService } from '@/platform/screen';
import { CoreLeaveQuestions } from './leave-questions';

/**
 * Matches the address anew when the layout changes between phone and tablet: the item shown beside its list becomes a
 * page of its own, or the other way round.
 */
@Injectable({ providedIn: 'root' })
export class CoreLayoutChanges {
  constructor() {
    const router = inject(Router);
    const leaveQuestions = inject(CoreLeaveQuestions);

    inject(CoreScreenService).layoutObservable.subscribe(() => {
      // Turning the device is no reason to ask for unsaved input. The split view copes without.
      if (!leaveQuestions.canBlock()) {
        void router.navigateByUrl(router.url, { onSameUrlNavigation: 'reload' });
      }
    });
  }
}
