import { CoreConfig } from '@/services/config/config';
import { CoreToasts } from '@/services/dialogs/toasts';

const SETTING = 'showDevOptions';
const TAPS = 5;
const INTERVAL = 500;

/** Quick taps, one after another, show the options for developers, or hide them again. */
export class DeveloperLock {
  isOpen = false;

  private taps = 0;
  private timer?: ReturnType<typeof setTimeout>;

  async read(): Promise<void> {
    this.isOpen = !!(await CoreConfig.get(SETTING, 0));
  }

  async tap(): Promise<void> {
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
