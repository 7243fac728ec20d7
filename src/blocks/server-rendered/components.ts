import { ChangeDetectionStrategy, Component, ViewEncapsulation } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreBlockHtmlContentComponent } from './html-content';

// One element for each kind of block: the styles, also those of sites, tell them apart by it.

@Component({
  selector: 'addon-block-activity-results',
  templateUrl: './html-content.html',
  styleUrl: './html-content.scss',
  imports: [CoreFormatTextComponent, TranslatePipe],
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonBlockActivityResultsComponent extends CoreBlockHtmlContentComponent {}

@Component({
  selector: 'addon-block-badges',
  templateUrl: './html-content.html',
  styleUrl: './html-content.scss',
  imports: [CoreFormatTextComponent, TranslatePipe],
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonBlockBadgesComponent extends CoreBlockHtmlContentComponent {}

@Component({
  selector: 'addon-block-blog-menu',
  templateUrl: './html-content.html',
  styleUrl: './html-content.scss',
  imports: [CoreFormatTextComponent, TranslatePipe],
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonBlockBlogMenuComponent extends CoreBlockHtmlContentComponent {
  /** It only has links to forms of the site. */
  protected override get footer(): undefined {
    return undefined;
  }
}

@Component({
  selector: 'addon-block-blog-recent',
  templateUrl: './html-content.html',
  styleUrl: './html-content.scss',
  imports: [CoreFormatTextComponent, TranslatePipe],
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonBlockBlogRecentComponent extends CoreBlockHtmlContentComponent {}

@Component({
  selector: 'addon-block-news-items',
  templateUrl: './html-content.html',
  styleUrl: './html-content.scss',
  imports: [CoreFormatTextComponent, TranslatePipe],
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonBlockNewsItemsComponent extends CoreBlockHtmlContentComponent {}

@Component({
  selector: 'addon-block-online-users',
  templateUrl: './html-content.html',
  styleUrl: './html-content.scss',
  imports: [CoreFormatTextComponent, TranslatePipe],
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonBlockOnlineUsersComponent extends CoreBlockHtmlContentComponent {}

@Component({
  selector: 'addon-block-recent-activity',
  templateUrl: './html-content.html',
  styleUrl: './html-content.scss',
  imports: [CoreFormatTextComponent, TranslatePipe],
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonBlockRecentActivityComponent extends CoreBlockHtmlContentComponent {}

@Component({
  selector: 'addon-block-rss-client',
  templateUrl: './html-content.html',
  styleUrl: './html-content.scss',
  imports: [CoreFormatTextComponent, TranslatePipe],
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonBlockRssClientComponent extends CoreBlockHtmlContentComponent {}

@Component({
  selector: 'addon-block-tags',
  templateUrl: './html-content.html',
  styleUrl: './html-content.scss',
  imports: [CoreFormatTextComponent, TranslatePipe],
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonBlockTagsComponent extends CoreBlockHtmlContentComponent {}
