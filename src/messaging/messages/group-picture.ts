import { ChangeDetectionStrategy, Component, input, linkedSignal } from '@angular/core';

import { CoreExternalContentDirective } from '@/ui/external-content/external-content';

/** The picture of a group, or one that stands for any group. */
@Component({
  selector: 'addon-messages-group-picture',
  template: `
    @if (shownUrl(); as address) {
      <img core-external-content [url]="address" [alt]="name()" (error)="shownUrl.set(undefined)" />
    } @else {
      <img src="assets/img/group-avatar.svg" [alt]="name()" />
    }
  `,
  styles: `
    :host {
      flex: none;
      width: var(--core-avatar-size);
      height: var(--core-avatar-size);
    }
    :host([slot='start']) {
      margin-block: var(--space-2);
      margin-inline-end: var(--space-4);
    }
    img {
      width: 100%;
      height: 100%;
      border-radius: var(--core-avatar-radius);
      background: var(--line);
      object-fit: cover;
    }
  `,
  imports: [CoreExternalContentDirective],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonMessagesGroupPictureComponent {
  readonly url = input<string | null>();
  readonly name = input('');

  /** Nothing once it couldn't be loaded. */
  protected readonly shownUrl = linkedSignal(() => this.url() || undefined);
}
