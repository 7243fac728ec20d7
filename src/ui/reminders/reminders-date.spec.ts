import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { CoreReminders, type CoreReminder } from '@/services/reminders/reminders';
import { CoreRemindersDateComponent } from './reminders-date';

// No pictures here: the icons would look for them.
Object.assign(window, { Ionicons: { map: { get: () => 'data:image/svg+xml;utf8,<svg></svg>' } } });

const time = Math.floor(Date.now() / 1000) + 3600;

@Component({
  template: '<core-reminders-date component="course" type="due" [instanceId]="1" [time]="time" />',
  imports: [CoreRemindersDateComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
class TestActivity {
  protected readonly time = time;
}

afterEach(() => void vi.restoreAllMocks());

it('shows whether there is a reminder, also where nothing else changes', async () => {
  vi.spyOn(CoreReminders, 'isEnabled').mockReturnValue(true);
  const stored = vi.spyOn(CoreReminders, 'getReminders');
  stored.mockResolvedValue([{ id: 1, time, timebefore: 0 } as CoreReminder]);
  vi.spyOn(CoreReminders, 'removeReminder').mockResolvedValue();
  const fixture = TestBed.createComponent(TestActivity);
  const bell = async () => {
    fixture.detectChanges();
    // It asks the device.
    await new Promise((resolve) => setTimeout(resolve));
    fixture.detectChanges();
    return (fixture.nativeElement as HTMLElement).querySelector('ion-button')!;
  };
  const shown = await bell();
  expect(shown.style.visibility).toBe('');
  expect(shown.getAttribute('aria-label')).toContain('remove');

  shown.click();
  expect((await bell()).getAttribute('aria-label')).toContain('set');
});
