import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import { CoreToasts } from '@/services/dialogs/toasts';

const SETTING = 'showDevOptions';
const TAPS = 5;
const INTERVAL = 500;

/** Quick taps, one after another, show the options for developers, or hide them again. */
export class DeveloperLock {
  private readonly isForced = CoreConstants.enableDevTools();
  isOpen = this.isForced;

  private taps = 0;
  private timer?: ReturnType<typeof setTimeout>;

  async read(): Promise<void> {
    this.isOpen = this.isForced || !!(await CoreConfig.get(SETTING, 0));
  }

  async tap(): Promise<void> {
    if (this.isForced) {
      return;
    }
    clearTimeout(this.timer);
    this.taps++;
    if (this.taps < TAPS) {
      this.timer = setTimeout(() => (this.taps = 0), INTERVAL);
      return;
    }

    this.taps = 0;
    this.isOpen = !this.isOpen;
    if (this.isOpen) {
      await CoreConfig.set(SETTING, 1);
      await CoreToasts.show({ message: 'core.settings.youradev', translateMessage: true });
    } else {
      await CoreConfig.delete(SETTING);
    }
  }
}
