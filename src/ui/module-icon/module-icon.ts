import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  input,
  signal,
} from '@angular/core';

import { CoreConstants } from '@/services/constants';
import { CoreCourse } from '@/services/course/course';
import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';
import { CoreUrl } from '@/services/text/url';
import { CoreExternalContentDirective } from '../external-content/external-content';
import { untilLoadable } from '../external-content/lost-media';
import { onByDefault } from '../flag-input';
import { hasOwnColors, typeOfIcon } from './branded-icon';

/** How sites draw activity icons: before 4.0, from then on, and from 4.4 on. */
type IconVersion = 'version_legacy' | 'version_40' | 'version_current';

const OWN_ICONS = 'assets/img/';

/** The icon of an activity, in the colour of its purpose. The app's own one when the site's is missing. */
@Component({
  selector: 'core-mod-icon',
  template: `
    @if (isLocalIcon()) {
      <img [src]="icon()" alt="" />
    } @else {
      <img
        core-external-content
        [url]="icon()"
        [component]="isFiledUnderModule() ? modname()! : undefined"
        [componentId]="isFiledUnderModule() ? componentId()! : undefined"
        alt=""
        (error)="loadFallbackIcon()"
      />
    }
  `,
  styleUrl: './module-icon.scss',
  imports: [CoreExternalContentDirective],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: {
    '[class]': '[version, purposeClass()]',
    '[class.colorize]': 'isColorized()',
    '[class.branded]': 'branded()',
    '[attr.role]': 'showAlt() ? "img" : "presentation"',
    '[attr.aria-label]': 'showAlt() ? moduleName() : ""',
  },
})
export class CoreModIconComponent {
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

  protected readonly version = getIconVersion();
  private readonly siteIcon = computed(() => CoreText.decodeHTMLEntities(this.modicon() ?? ''));
  private readonly brokenIcon = signal<string | undefined>(undefined);
  private readonly type = computed(() => this.modname() || typeOfIcon(this.siteIcon()));

  protected readonly icon = computed(() => {
    const icon = this.siteIcon();
    const canShow = icon && icon !== this.brokenIcon() && CoreUrl.isAllowed(icon, 'media');

    return canShow ? icon : getOwnIcon(this.type());
  });
  protected readonly isLocalIcon = computed(() => this.icon().startsWith(OWN_ICONS));
  /** Icons of the type itself serve all its activities. */
  protected readonly isFiledUnderModule = computed(
    () => !!this.modname() && !!this.componentId() && typeOfIcon(this.icon()) !== this.modname(),
  );
  protected readonly moduleName = computed(() =>
    CoreCourse.translateModuleName(this.type(), this.fallbackTranslation() ?? ''),
  );
  protected readonly purposeClass = computed(() => this.getPurposeClass());
  protected readonly isColorized = computed(
    () => this.colorize() && this.version !== 'version_legacy',
  );
  protected readonly branded = computed(() => this.isColorized() && this.hasColorsOfItsOwn());

  /** Shows the app's own icon in place of one that can't be loaded. */
  protected async loadFallbackIcon(): Promise<void> {
    const icon = this.icon();
    this.brokenIcon.set(icon);
    if (await untilLoadable(icon)) {
      this.brokenIcon.update((broken) => (broken === icon ? undefined : broken));
    }
  }

  private hasColorsOfItsOwn(): boolean {
    if (this.version === 'version_40' && this.type() === 'bigbluebuttonbn') {
      return true;
    }

    return this.isBranded() ?? (!this.isLocalIcon() && hasOwnColors(this.icon(), this.type()));
  }

  private getPurposeClass(): string {
    if (this.version === 'version_legacy') {
      return '';
    }
    const purpose = CoreCourseModuleDelegate.supportsFeature(
      this.type(),
      CoreConstants.FEATURE_MOD_PURPOSE,
      this.purpose() ?? '',
    );
    const isContent = purpose === 'interactivecontent' || this.type() === 'lti';

    return this.version === 'version_40' && isContent ? 'content' : purpose;
  }
}

function getOwnIcon(type: string): string {
  const name = CoreCourse.isCoreModule(type) ? type : 'external-tool';

  return `${CoreCourse.getModuleIconsPath()}${name}.svg`;
}

function getIconVersion(): IconVersion {
  const site = CoreSites.getCurrentSite();
  if (site?.isVersionGreaterEqualThan('4.4')) {
    return 'version_current';
  }

  return site?.isVersionGreaterEqualThan('4.0') ? 'version_40' : 'version_legacy';
}
