import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNoticeComponent } from '../notice/notice';
import { CoreKeptUntilComponent } from './kept-until';
import { CoreWaitingTextPipe } from './waiting-text';

/** Says above or among things that people write what waits to be sent, and why the site has refused what it did. */
@Component({
  selector: 'core-unsent-notices',
  template: `
    @for (problem of problems(); track problem) {
      <core-notice icon="fas-triangle-exclamation" kind="warning" role="alert">
        {{ 'core.course.workrefused' | translate: { $a: problem } }}
      </core-notice>
    }
    @if (waits()) {
      <core-notice icon="fas-arrows-rotate" kind="info" role="status">
        {{
          'core.thereisdatatosync'
            | coreWaitingText
            | translate: { $a: (kind() | translate).toLowerCase() }
        }}
      </core-notice>
    }
    @if (waits() || problems().length) {
      <core-kept-until />
    }
  `,
  styles: `
    core-notice {
      margin-block: var(--space-4);
    }
  `,
  imports: [CoreKeptUntilComponent, CoreNoticeComponent, CoreWaitingTextPipe, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreUnsentNoticesComponent {
  /** What waits, such as `CoreOfflineEntry`s. */
  readonly of = input.required<readonly { problem?: string | null; isBeingSent?: boolean }[]>();
  /** The key of what these things are called. */
  readonly kind = input.required<string>();

  protected readonly waits = computed(() =>
    this.of().some(({ problem, isBeingSent }) => !problem && !isBeingSent),
  );
  protected readonly problems = computed(() => {
    const problems = this.of().map(({ problem }) => problem ?? '');

    return [...new Set(problems.filter(Boolean))];
  });
}
