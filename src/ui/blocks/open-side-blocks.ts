import { CoreModals } from '@/services/dialogs/modals';
import type { CoreBlockSideBlocksComponent } from './side-blocks';

type SideBlocks = Pick<
  CoreBlockSideBlocksComponent,
  'contextLevel' | 'instanceId' | 'initialBlockInstanceId' | 'myDashboardPage'
>;

/** Opens the blocks that have no room on their page, in a panel beside it. */
export async function openSideBlocks(blocks: SideBlocks): Promise<void> {
  const { CoreBlockSideBlocksComponent } = await import('./side-blocks');
  await CoreModals.openSideModal({
    component: CoreBlockSideBlocksComponent,
    componentProps: { ...blocks },
  });
}
