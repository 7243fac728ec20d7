import { CoreEvents } from '@/services/events/events';
import { forgetDrawing } from '../last-menu/menu-drawing';

/** What somebody has left isn't shown to the next one. */
export function forgetLastMenu(): void {
  CoreEvents.on(CoreEvents.LOGOUT, forgetDrawing);
}
