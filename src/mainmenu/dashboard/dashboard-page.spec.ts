import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { CoreBlockComponentBase } from '@/services/delegates/blocks/block-component-base';
import { CoreBlockDelegate } from '@/services/delegates/blocks/block-delegate';
import { TestAccounts } from '@/testing/accounts';
import { CoreCoursesDashboardPage } from './dashboard-page';

const FUNCTION = 'core_block_get_dashboard_blocks';
const EVENING = new Date(2026, 5, 11, 23).getTime();

const read = vi.fn();

@Component({ template: '', changeDetection: ChangeDetectionStrategy.OnPush })
class DiaryComponent extends CoreBlockComponentBase {
  constructor() {
    super('DiaryComponent');
  }

  override async pageDidReturn(): Promise<void> {
    await this.readAgain();
  }

  protected override async fetchContent(): Promise<void> {
    read(this.block.contents?.title);
  }
}

it('has its blocks read once when people come back, also on another day, with what the site says then', async () => {
  vi.useFakeTimers({ now: EVENING, toFake: ['Date'] });
  const accounts = new TestAccounts();
  const block = { instanceid: 5, name: 'diary', region: 'content', visible: true };
  accounts.sites.answers[FUNCTION] = () => ({
    blocks: [{ ...block, contents: { title: new Date().toDateString(), content: '', footer: '' } }],
  });
  await accounts.signIn('https://school.example', { functions: [FUNCTION] });
  CoreBlockDelegate.registerHandler({
    name: 'Diary',
    blockName: 'diary',
    isEnabled: async () => true,
    getDisplayData: () => ({ title: 'Diary', class: 'diary', component: DiaryComponent }),
  });
  const fixture = TestBed.createComponent(CoreCoursesDashboardPage);
  fixture.autoDetectChanges();
  await vi.waitFor(() => expect(read).toHaveBeenCalledTimes(1));

  const comeBack = async () => {
    read.mockClear();
    document.dispatchEvent(new Event('visibilitychange'));
    await vi.waitFor(() => expect(read).toHaveBeenCalled());
    await new Promise((resolve) => setTimeout(resolve, 50));
  };
  await comeBack();
  expect(read.mock.calls).toEqual([['Thu Jun 11 2026']]);
  vi.setSystemTime(EVENING + 8 * 3_600_000);
  await comeBack();
  expect(read.mock.calls).toEqual([['Fri Jun 12 2026']]);
  vi.useRealTimers();
});
