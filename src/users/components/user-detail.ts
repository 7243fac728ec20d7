import { ChangeDetectionStrategy, Component } from '@angular/core';

/**
 * One thing that is known about a person, below its name:
 * `<core-user-detail><span label>City</span>Jakarta</core-user-detail>`.
 */
@Component({
  selector: 'core-user-detail',
  template: `
    <dl>
      <dt><ng-content select="[label]" /></dt>
      <dd><ng-content /></dd>
    </dl>
  `,
  styles: `
    dl {
      margin: 0;
      padding-block: var(--space-2);
      overflow-wrap: anywhere;
    }
    dt {
      color: var(--text-quiet);
      font-size: var(--text-small);
    }
    dd {
      margin: 0;
    }
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreUserDetailComponent {}
