import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { CoreDomUtilsProvider } from '@/services/dialogs/dom-utils';
import { TestAccounts } from '@/testing/accounts';
import { CoreBlockComponentBase } from './block-component-base';
import { CoreBlockDelegate } from './block-delegate';

const read = vi.fn(async () => {});

@Component({ template: '', changeDetection: ChangeDetectionStrategy.Eager })
class TimelineBlock extends CoreBlockComponentBase {
  constructor() {
    super('TimelineBlock');
  }
  protected override fetchContent = read;
}

describe('Blocks', () => {
  afterEach(() => {
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });

  it('are shown by the handler for their kind, if the site has it', async () => {
    const accounts = new TestAccounts();
    CoreBlockDelegate.registerHandler({
      name: 'AddonBlockTimeline',
      blockName: 'timeline',
      isEnabled: async () => true,
      getDisplayData: ({ name }, level) =>
        level === 'user' ? { title: name, class: '', component: TimelineBlock } : undefined,
    });
    await accounts.signIn('https://school.example');
    const block = { name: 'timeline' };

    expect(await CoreBlockDelegate.getBlockDisplayData(block, 'user', 5)).toMatchObject({
      component: TimelineBlock,
    });
    expect(await CoreBlockDelegate.getBlockDisplayData(block, 'course', 3)).toBeUndefined();
    expect(CoreBlockDelegate.hasSupportedBlock([{ name: 'html' }, block])).toBe(true);
    expect(CoreBlockDelegate.hasSupportedBlock([{ name: 'html' }])).toBe(false);
    expect(await CoreBlockDelegate.areBlocksDisabled()).toBe(false);
  });

  it('end their loading state also after a failure, which they show', async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    const showErrorModal = vi.fn();
    TestBed.overrideProvider(CoreDomUtilsProvider, { useValue: { showErrorModal } });
    const error = new Error('no answer');
    read.mockRejectedValueOnce(error);

    const { componentInstance: block } = TestBed.createComponent(TimelineBlock);
    expect(block.loaded).toBe(false);
    await block.ngOnInit();
    expect(block.loaded).toBe(true);
    expect(showErrorModal).toHaveBeenCalledWith(error, false, 'core.errorloadingcontent');
  });
});
