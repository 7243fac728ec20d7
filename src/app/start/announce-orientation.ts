import { CoreScreen } from '@/platform/screen';
import { CoreEvents } from '@/services/events/events';

export function announceOrientation(): void {
  CoreScreen.orientationObservable.subscribe((orientation) =>
    CoreEvents.trigger(CoreEvents.ORIENTATION_CHANGE, { orientation }),
  );
}
