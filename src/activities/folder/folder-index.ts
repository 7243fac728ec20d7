import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseActivityComponent } from '@/course/module/activity';
import { CoreCourseResourceComponentBase } from '@/course/module/resource-base';
import { CoreCourse } from '@/services/course/course';
import { CoreCourseLogHelper } from '@/services/course/log-helper';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFileComponent } from '@/ui/files/file';
import { ADDON_MOD_FOLDER_COMPONENT } from './folder-prefetch-handler';
import { type FolderNode, toFolderTree } from './folder-tree';

/** With more files than this, the folders inside are closed at first. */
const SHOWN_AT_ONCE = 30;

/** A folder: its files, and the folders inside, which open in place. */
@Component({
  selector: 'addon-mod-folder-index',
  templateUrl: './folder-index.html',
  styleUrl: './folder-index.scss',
  imports: [
    CoreCourseActivityComponent,
    CoreEmptyBoxComponent,
    CoreFileComponent,
    IonIcon,
    NgTemplateOutlet,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModFolderIndexComponent extends CoreCourseResourceComponentBase {
  readonly provider = { component: ADDON_MOD_FOLDER_COMPONENT };

  protected root?: FolderNode;
  protected isOpenAtFirst = true;

  protected async fetchContent(): Promise<void> {
    const contents = await CoreCourse.getModuleContents(this.module(), this.courseId());
    this.root = toFolderTree(contents.filter(({ type }) => type === 'file'));
    this.isOpenAtFirst = contents.length <= SHOWN_AT_ONCE;
  }

  protected override async logActivity(): Promise<void> {
    this.analyticsLogEvent('mod_folder_view_folder');
    const params = { folderid: this.module().instance };
    await CoreCourseLogHelper.log('mod_folder_view_folder', params, { courseId: this.courseId() });
  }
}
