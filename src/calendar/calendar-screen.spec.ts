import { TestBed } from '@angular/core/testing';

import { CoreNetwork } from '@/platform/network';
import './calendar.contract';
import { AddonCalendarScreen } from './calendar-screen';

class TestScreen extends AddonCalendarScreen {
  readonly readAgain = vi.fn(async () => {});
  protected doRefresh = this.readAgain;

  endReading(): void {
    this.isBusy = false;
  }
}

it('reads again when a slow site has answered after all, once it has read the rest', async () => {
  const screen = TestBed.runInInjectionContext(() => new TestScreen());
  screen.ionViewDidEnter();
  const hasSpoken = new Promise<void>((resolve) => {
    CoreNetwork.lateAnswers.subscribe(() => resolve());
  });
  CoreNetwork.noteLateAnswer();
  await hasSpoken;
  expect(screen.readAgain).not.toHaveBeenCalled();
  screen.endReading();
  screen.endReading();
  expect(screen.readAgain).toHaveBeenCalledOnce();
});
