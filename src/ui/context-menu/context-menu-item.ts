import {
  booleanAttribute,
  Directive,
  EventEmitter,
  input,
  model,
  numberAttribute,
  Output,
} from '@angular/core';

import { onByDefault } from '../flag-input';

/** One entry of a `core-context-menu`. It shows nothing by itself: the menu reads it when it opens. */
@Directive({ selector: 'core-context-menu-item' })
export class CoreContextMenuItemDirective {
  /** A text, not its key. */
  readonly content = input<string>();
  /** Higher ones come first. */
  readonly priority = input(0, { transform: numberAttribute });
  readonly hidden = input(false, { transform: booleanAttribute });
  /** The name of an icon; "toggle" for a switch; "spinner" while the entry is busy. */
  readonly iconAction = input<string>();
  /** Strikes the icon through. */
  readonly iconSlash = input(false, { transform: booleanAttribute });
  /** What screen readers say in place of the content. */
  readonly ariaAction = input<string>();
  /** The state of a switch: `[(toggle)]="isShown"`. When `action` fires, it has changed. */
  readonly toggle = model(false);
  readonly badge = input<string | number>();
  readonly badgeClass = input<string>();
  /** The key of what screen readers say, with the badge as `$a`. */
  readonly badgeA11yText = input<string>();

  /** For an entry that leads somewhere. The next three are those of `core-link`. */
  readonly href = input<string>();
  readonly captureLink = input(false, { transform: booleanAttribute });
  readonly autoLogin = input(true, { transform: onByDefault });
  readonly showBrowserWarning = input(true, { transform: onByDefault });

  /** False leaves the menu open until the listener calls what `action` gives it. */
  readonly closeOnClick = input(true, { transform: onByDefault });

  // Entries that nobody listens to do nothing, and only these emitters tell.
  /** Fires at a tap, with a function that closes the menu. */
  @Output() readonly action = new EventEmitter<() => void>();
  /** Fires once the menu has closed after a tap on this entry. */
  // eslint-disable-next-line @angular-eslint/no-output-on-prefix
  @Output() readonly onClosed = new EventEmitter<void>();
}
