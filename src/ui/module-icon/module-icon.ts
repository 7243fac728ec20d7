import {
  booleanAttribute,
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  inject,
  input,
  OnChanges,
} from '@angular/core';

import { CoreNetwork } from '@/platform/network';
import { CoreConstants } from '@/services/constants';
import { CoreCourse } from '@/services/course/course';
import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';
import { CoreUrl } from '@/services/text/url';
import { CoreExternalContentDirective } from '../external-content/external-content';
import { onByDefault } from '../flag-input';
import { hasOwnColors, typeOfIcon } from './branded-icon';

/** How sites draw activity icons: before 4.0, from then on, and from 4.4 on. */
type IconVersion = 'version_legacy' | 'version_40' | 'version_current';

const OWN_ICONS = 'assets/img/';

/** The icon of an activity, in the colour of its purpose. The app's own one when the site's is missing. */
@Component({
  selector: 'core-mod-icon',
  template: `
    @if (isLocalIcon) {
      <img [src]="icon" alt="" (error)="loadFallbackIcon()" />
    } @else {
      <img
        core-external-content
        [url]="icon"
        [component]="isFiledUnderModule ? modname()! : undefined"
        [componentId]="isFiledUnderModule ? componentId()! : undefined"
        alt=""
        (error)="loadFallbackIcon()"
      />
    }
  `,
  styleUrl: './module-icon.scss',
  imports: [CoreExternalContentDirective],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: {
    '[class]': '[version, purposeClass]',
    '[class.colorize]': 'isColorized',
    '[class.branded]': 'branded',
    '[attr.role]': 'showAlt() ? "img" : "presentation"',
    '[attr.aria-label]': 'showAlt() ? moduleName : ""',
  },
})
export class CoreModIconComponent implements OnChanges {
  /** The type, as in "forum". */
  readonly modname = input<string | null>('');
  /** What to call a type that the app doesn't know. */
  readonly fallbackTranslation = input<string | null>('');
  /** The id of the activity, so that its icon is deleted with it. */
  readonly componentId = input<number | null>();
  /** The address of the site's icon. */
  readonly modicon = input<string | null>();
  /** Whether screen readers say the name of the type. */
  readonly showAlt = input(true, { transform: onByDefault });
  /** What the activity is for, where its type doesn't tell. */
  readonly purpose = input<string | null>('other');
  readonly colorize = input(true, { transform: onByDefault });
  /** Whether the icon has colours of its own. The icon's address tells when absent. */
  readonly isBranded = input<boolean | undefined, unknown>(undefined, {
    transform: (value) =>
      value === undefined || value === null ? undefined : booleanAttribute(value),
  });

  protected icon = '';
  protected isLocalIcon = false;
  protected isFiledUnderModule = false;
  protected version: IconVersion = 'version_legacy';
  protected purposeClass = '';
  protected isColorized = false;
  protected branded = false;
  protected moduleName = '';

  private type = '';
  private brokenIcon?: string;
  private readonly changes = inject(ChangeDetectorRef);

  ngOnChanges(): void {
    const modicon = CoreText.decodeHTMLEntities(this.modicon() ?? '');
    this.type = this.modname() || typeOfIcon(modicon);
    this.moduleName = CoreCourse.translateModuleName(this.type, this.fallbackTranslation() ?? '');
    this.version = getIconVersion();
    this.purposeClass = this.getPurposeClass();

    if (modicon && modicon !== this.brokenIcon && CoreUrl.isAllowed(modicon, 'media')) {
      this.showIcon(modicon);
    } else {
      this.showOwnIcon();
    }
  }

  /** Shows the app's own icon in place of one that can't be loaded. */
  protected loadFallbackIcon(): void {
    if (!this.isLocalIcon) {
      this.brokenIcon = this.icon;
      this.showOwnIcon();
      void CoreNetwork.againOnline(() => {
        this.brokenIcon = undefined;
        this.ngOnChanges();
        this.changes.markForCheck();
      });
    }
  }

  private showIcon(url: string): void {
    this.icon = url;
    this.isLocalIcon = url.startsWith(OWN_ICONS);
    // Icons of the type itself serve all its activities.
    this.isFiledUnderModule =
      !this.isLocalIcon &&
      !!this.modname() &&
      !!this.componentId() &&
      typeOfIcon(url) !== this.modname();
    this.decideOnColors();
  }

  private showOwnIcon(): void {
    const name = CoreCourse.isCoreModule(this.type) ? this.type : 'external-tool';
    this.showIcon(`${CoreCourse.getModuleIconsPath()}${name}.svg`);
  }

  private getPurposeClass(): string {
    if (this.version === 'version_legacy') {
      return '';
    }
    const purpose = CoreCourseModuleDelegate.supportsFeature(
      this.type,
      CoreConstants.FEATURE_MOD_PURPOSE,
      this.purpose() ?? '',
    );
    const isContent = purpose === 'interactivecontent' || this.type === 'lti';

    return this.version === 'version_40' && isContent ? 'content' : purpose;
  }

  private decideOnColors(): void {
    this.isColorized = this.colorize() && this.version !== 'version_legacy';
    if (!this.isColorized) {
      this.branded = false;
    } else if (this.version === 'version_40' && this.type === 'bigbluebuttonbn') {
      this.branded = true;
    } else {
      this.branded = this.isBranded() ?? (!this.isLocalIcon && hasOwnColors(this.icon, this.type));
    }
  }
}

function getIconVersion(): IconVersion {
  const site = CoreSites.getCurrentSite();
  if (site?.isVersionGreaterEqualThan('4.4')) {
    return 'version_current';
  }

  return site?.isVersionGreaterEqualThan('4.0') ? 'version_40' : 'version_legacy';
}
