import { ElementRef, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';

import { CoreNavigator } from '@/services/navigation/navigator';

/** The conversation with a person, who may not have one yet, or one with its id. */
export interface ConversationTarget {
  conversationId?: number;
  userId?: number;
}

/** Whether items open beside the list. `core-split-view` tells. */
interface SplitView {
  readonly isWide: boolean;
}

/** Opens the conversations of a list, beside it where there is room, and tells which one is open. Made with its page. */
export class ConversationOpener {
  private readonly path = toSignal(CoreNavigator.pageChanges, {
    initialValue: CoreNavigator.getCurrentPath(),
  });

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** `listPath` is the list's, below the main menu: "/messages/search". */
  constructor(private readonly listPath: string) {}

  isOpen({ conversationId, userId }: ConversationTarget): boolean {
    const open = this.getOpen();

    return open.userId ? open.userId === userId : conversationId === (open.conversationId ?? NaN);
  }

  /** The conversation shown, as its address names it. */
  getOpen(): ConversationTarget {
    const [, user, id] = /\/discussion\/(user\/)?(\d+)/.exec(this.path()) ?? [];

    return id ? { [user ? 'userId' : 'conversationId']: Number(id) } : {};
  }

  /** Whether any conversation is shown. */
  hasOpen(): boolean {
    return this.path().includes('/discussion/');
  }

  /** Whether a conversation may open by itself: there is room beside the list, and people still look at that. */
  async canOpenFirst({ isWide }: SplitView): Promise<boolean> {
    return isWide && CoreNavigator.isInSight(this.element);
  }

  async open({ conversationId, userId }: ConversationTarget, splitView: SplitView): Promise<void> {
    const target = conversationId ? String(conversationId) : `user/${userId}`;
    const path = CoreNavigator.getRelativePathToParent(this.listPath) + `discussion/${target}`;
    await CoreNavigator.navigate(path, { reset: splitView.isWide });
  }
}
