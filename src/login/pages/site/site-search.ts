import type { CoreSiteFinderSettings } from '@/services/constants';
import { CoreUtils } from '@/services/util/utils';
import { ZelmarSites } from '../../site-finder';
import { type CoreLoginSiteInfo, extendCoreLoginSiteInfo } from '../../site-listing';
import { MIN_TEXT_LENGTH } from './typed-address';

/** People stop typing for this long before the search begins. */
const DELAY = 1000;

/** Looks for sites while somebody types. */
export class SiteSearch {
  sites: CoreLoginSiteInfo[] = [];
  loadingSites = false;
  hasFailed = false;
  /** The text whose sites are wanted. Answers for any other come too late. */
  text = '';

  private readonly searchFunction = CoreUtils.debounce(() => this.search(), DELAY);

  constructor(private readonly settings: CoreSiteFinderSettings) {}

  get hasSites(): boolean {
    return this.sites.length > 0;
  }

  /** Whether there is enough text to look for. */
  get isActive(): boolean {
    return this.text.length >= MIN_TEXT_LENGTH;
  }

  /** Looks for this text, unless another one follows soon. */
  update(text: string): void {
    this.text = text.trim();
    this.loadingSites = this.isActive;
    this.hasFailed = false;
    if (!this.isActive) {
      this.sites = [];
    }
    this.searchFunction();
  }

  private async search(): Promise<void> {
    const { text } = this;
    if (!this.isActive) {
      return;
    }

    const found = await CoreUtils.ignoreErrors(ZelmarSites.findSites(text));
    if (text === this.text) {
      this.hasFailed = !found;
      this.sites = (found ?? []).map((site) => extendCoreLoginSiteInfo(site, this.settings));
      this.loadingSites = false;
    }
  }
}
