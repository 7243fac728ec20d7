import type { CorePageWithItem } from '@/ui/list/item';
import type { CorePageContent } from '@/ui/page-content/page-content';
import { CoreBesideList } from '@/ui/split-view/beside-list';

/** Lets `core-item` show what `pageContent` reads. Make it while the page is made. */
export const itemPage = (
  content: Pick<CorePageContent<unknown>, 'isLoading' | 'failure' | 'load' | 'refresh'>,
): CorePageWithItem => ({
  beside: new CoreBesideList(),
  get loaded() {
    return !content.isLoading();
  },
  get errorMessage() {
    return content.failure();
  },
  tryAgain: async () => void (await content.load()),
  doRefresh: async (refresher) => void (await content.refresh(refresher)),
});
