import { Injectable } from '@angular/core';

import { CoreEvents } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';
import { CoreCourseProvider } from './course';

/** Shows the activity icons of the site's theme. */
@Injectable({ providedIn: 'root' })
export class ZelmarCourseProvider extends CoreCourseProvider {
  /** The icons that the site has sent, by their theme and then by file type or module type. */
  private readonly icons = new Map<string, Map<string, string>>();
  private siteTheme?: string;

  constructor() {
    super();
    CoreEvents.on(CoreEvents.LOGIN, () => {
      this.icons.clear();
      this.siteTheme = CoreSites.getCurrentSite()?.getInfo()?.theme;
    });
  }

  override getModuleIconSrc(modname: string, modicon?: string, mimetypeIcon = ''): string {
    const theme = modicon ? CoreUrl.getThemeImageUrlParam(modicon, 'theme') : this.getSiteTheme();
    if (!theme) {
      return super.getModuleIconSrc(modname, modicon, mimetypeIcon);
    }

    const icons = this.icons.get(theme) ?? new Map<string, string>();
    this.icons.set(theme, icons);
    const key = mimetypeIcon || modname;
    if (modicon) {
      icons.set(key, modicon);
    }

    return icons.get(key) ?? this.getThemeIcon(theme, modname);
  }

  private getSiteTheme(): string | undefined {
    return (this.siteTheme ||= CoreSites.getCurrentSite()?.getInfo()?.theme);
  }

  private getThemeIcon(theme: string, modname: string): string {
    const siteUrl = CoreSites.getRequiredCurrentSite().getURL();

    return `${siteUrl}/theme/image.php/${theme}/${modname}/-1/icon`;
  }
}
