import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreLoadingHandle } from '@/services/dialogs/loadings';
import { Translate } from '@/services/lang/translate';
import { askWhereItIs } from '@/services/sites/moved-sites';
import { nameOf } from '@/services/sites/site-links';
import { CoreWS } from '@/services/sites/ws';
import {
  type CoreCustomURLRequest,
  CoreCustomURLSchemesHandleError,
  type CustomUrlOrigin,
} from './custom-url-request';
import { CoreCustomURLSchemesProvider } from './custom-url-schemes';
import { readTokens } from './login-keys';
import type {} from './login-keys.contract';
import { ask, findAllowedSite, isOfCurrentAccount } from './questions';
import { readCustomUrl } from './read-custom-url';

const REASONS = {
  ipmismatch: 'zelmar.qrloginipmismatch',
  expiredkey: 'zelmar.qrloginexpiredkey',
  invalidkey: 'zelmar.qrloginexpiredkey',
};

/** Also signs people in with the codes that sites show. */
@Injectable({ providedIn: 'root' })
export class ZelmarCustomURLSchemesProvider extends CoreCustomURLSchemesProvider {
  isQRLoginURL(url: string): boolean {
    return this.isCustomURL(url) && 'qrlogin' in readCustomUrl(url).params;
  }

  /** Reading a login code uses it up, and sends it to the site that the address names. */
  protected override async agree(
    url: string,
    origin: CustomUrlOrigin,
    loading: CoreLoadingHandle,
  ): Promise<CustomUrlOrigin> {
    if (!this.isQRLoginURL(url)) {
      return origin;
    }
    const { siteUrl: named, params } = readCustomUrl(url);
    try {
      const siteUrl = await findAllowedSite(named);
      if (origin.from === 'person' || isOfCurrentAccount(siteUrl, Number(params['userid']))) {
        return origin;
      }
      await loading.dismiss();
      await ask(Translate.instant('core.login.linkedcode', { site: nameOf(siteUrl) }));
    } catch (error) {
      throw new CoreCustomURLSchemesHandleError(error);
    }

    return { from: 'person' };
  }

  override async getCustomURLData(url: string): Promise<CoreCustomURLRequest> {
    if (!this.isQRLoginURL(url)) {
      return super.getCustomURLData(url);
    }

    const { siteUrl: named, params } = readCustomUrl(url);
    const key = { qrloginkey: params['qrlogin'], userid: Number(params['userid']) };
    const siteUrl = await findAllowedSite(named);
    const answer = askWhereItIs(siteUrl, (present) =>
      CoreWS.callAjax('tool_mobile_get_tokens_for_qr_login', key, {
        siteUrl: present,
        noLogin: true,
      }),
    );

    return readTokens(answer, siteUrl, REASONS);
  }
}

export const CoreCustomURLSchemes = makeSingleton(ZelmarCustomURLSchemesProvider);
