import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseActivityComponent } from '@/course/module/activity';
import { CoreCourseResourceComponentBase } from '@/course/module/resource-base';
import { CoreConstants } from '@/services/constants';
import { CoreCourse } from '@/services/course/course';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreError } from '@/services/errors/errors';
import { CoreMimetypeUtils } from '@/services/files/mimetype-utils';
import { CoreText } from '@/services/text/text';
import { CoreUtils } from '@/services/util/utils';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreIframeComponent } from '@/ui/iframe/iframe';
import type { AddonModUrlRecord } from './url.contract';
import { AddonModUrlHelper } from './url-helper';
import { AddonModUrl } from './url-service';

/** A link: where it leads, what is there if it can be shown here, and the way to it. */
@Component({
  selector: 'addon-mod-url-index',
  template: `
    <core-course-activity [activity]="this">
      @if (shouldIframe) {
        <core-iframe allowFullscreen showFullscreenOnToolbar [hasHelp]="false" [src]="url" />
      } @else if (embedded) {
        <core-format-text
          [text]="embedded"
          [filter]="false"
          [component]="component"
          [componentId]="componentId"
        />
      }
      @if (url) {
        <div class="target">
          <p>
            <small>{{ 'addon.mod_url.pointingtourl' | translate }}</small>
            <span>{{ url }}</span>
          </p>
          <div class="core-form-buttons">
            <ion-button [fill]="shouldIframe ? 'outline' : 'solid'" (click)="go()">
              <ion-icon slot="start" name="fas-link" aria-hidden="true" />
              {{ 'addon.mod_url.accessurl' | translate }}
            </ion-button>
          </div>
        </div>
      }
    </core-course-activity>
  `,
  styles: `
    core-iframe {
      flex: none;
      height: 70vh;
    }
    p {
      margin: 0 0 var(--space-4);
      overflow-wrap: anywhere;
    }
    small {
      display: block;
      color: var(--text-quiet);
      font-size: var(--text-small);
    }
  `,
  imports: [
    CoreCourseActivityComponent,
    CoreFormatTextComponent,
    CoreIframeComponent,
    IonButton,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModUrlIndexComponent extends CoreCourseResourceComponentBase {
  readonly provider = AddonModUrl;

  /** Where the link leads. */
  url?: string;
  /** Whether the page shows here, in a frame. */
  shouldIframe = false;
  /** A picture, a sound or a video, as markup. */
  embedded = '';

  protected override checkCompletionAfterLog = false;

  private intro?: string;

  override get description(): string | undefined {
    return this.intro;
  }

  protected async fetchContent(): Promise<void> {
    const module = this.module();
    try {
      const record = await AddonModUrl.getUrl(this.courseId(), module.id);
      const [entry] = await CoreCourse.getModuleContents(module);
      this.intro = isIntroShown(record) ? record.intro : '';
      this.url = entry?.fileurl;
      this.dataRetrieved.emit(record);
      this.calculateDisplayOptions(record);
    } catch {
      const { name, description, contents } = await CoreCourse.getModule(
        module.id,
        this.courseId(),
      );
      this.dataRetrieved.emit({ name });
      this.intro = description;
      if (!contents?.length) {
        throw new CoreError('No contents found in module.');
      }
      this.url = contents[0].fileurl;
    }
  }

  protected override async logActivity(): Promise<void> {
    await this.logView();
  }

  protected async go(): Promise<void> {
    void this.logView();
    try {
      await AddonModUrlHelper.open(this.url!);
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
    }
  }

  private calculateDisplayOptions(record: AddonModUrlRecord): void {
    const display = AddonModUrl.getFinalDisplayType(record);
    const extension = CoreMimetypeUtils.guessExtensionFromUrl(record.externalurl);
    const shouldEmbed = display === CoreConstants.RESOURCELIB_DISPLAY_EMBED;
    this.embedded =
      shouldEmbed && CoreMimetypeUtils.canBeEmbedded(extension)
        ? CoreMimetypeUtils.getEmbeddedHtml({
            filename: record.name,
            mimetype: CoreMimetypeUtils.getMimeType(extension),
            fileurl: this.url,
          })
        : '';
    this.shouldIframe =
      display === CoreConstants.RESOURCELIB_DISPLAY_FRAME || (shouldEmbed && !this.embedded);
  }

  private async logView(): Promise<void> {
    const isLogged = await CoreUtils.promiseWorks(
      AddonModUrl.logView(this.module().instance, this.courseId()),
    );
    if (isLogged) {
      this.checkCompletion();
    }
    this.analyticsLogEvent('mod_url_view_url');
  }
}

function isIntroShown({ displayoptions }: AddonModUrlRecord): boolean {
  const { printintro = true } =
    CoreText.unserialize<{ printintro?: unknown }>(displayoptions) ?? {};

  return !!Number(printintro);
}
