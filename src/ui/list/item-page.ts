import type { CorePageContent } from '../page-content/page-content';
import { CoreBesideList } from '../split-view/beside-list';
import type { CorePageWithItem } from './item';

/** For the screen of an item that has a `pageContent`: what `core-item` wants to know of it. */
export const itemPage = <Content>(
  content: CorePageContent<Content>,
  beside = new CoreBesideList(),
): CorePageWithItem => ({
  beside,
  get loaded() {
    return !content.isLoading();
  },
  get errorMessage() {
    return content.failure();
  },
  tryAgain: async () => {
    await content.load();
  },
  doRefresh: async (refresher) => {
    await content.refresh(refresher);
  },
});
