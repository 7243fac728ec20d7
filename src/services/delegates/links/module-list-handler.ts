import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import {
  type CoreContentLinksActionData,
  CoreContentLinksHandlerBase,
  idFrom,
} from './link-handler';

/**
 * Takes links to the list of all activities of one type in a course. Activities need no subclass:
 * `new CoreContentLinksModuleListHandler('AddonModChoice', 'choice')`.
 */
export class CoreContentLinksModuleListHandler extends CoreContentLinksHandlerBase {
  name: string;
  pattern: RegExp;
  /** In place of the activity type's own name. */
  title = '';

  constructor(
    protected readonly addon: string,
    protected readonly modName: string,
  ) {
    super();
    this.name = `${addon}ListLinkHandler`;
    this.pattern = new RegExp(`/mod/${modName}/index\\.php.*[?&]id=\\d+`);
    this.featureName = `CoreCourseModuleDelegate_${addon}`;
  }

  getActions(
    _siteIds: string[],
    _url: string,
    params: Record<string, string>,
  ): CoreContentLinksActionData[] {
    const courseId = idFrom(params, 'id');
    if (!courseId) {
      return [];
    }
    const key = `addon.mod_${this.modName}.modulenameplural`;
    const name = Translate.instant(key);
    // The app has no word for the activities of plug-ins.
    const title = this.title || (name === key ? undefined : name);

    return [
      {
        action: (siteId) =>
          CoreNavigator.navigateToSitePath(`course/${courseId}/list-mod-type`, {
            params: { modName: this.modName, title },
            siteId,
          }),
      },
    ];
  }
}
