import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreWS } from '@/services/sites/ws';
import type { CoreCustomURLRequest } from './custom-url-request';
import { CoreCustomURLSchemesProvider } from './custom-url-schemes';
import { readTokens } from './login-keys';
import type {} from './login-keys.contract';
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

  override async getCustomURLData(url: string): Promise<CoreCustomURLRequest> {
    if (!this.isQRLoginURL(url)) {
      return super.getCustomURLData(url);
    }

    const { siteUrl, params } = readCustomUrl(url);
    const key = { qrloginkey: params['qrlogin'], userid: Number(params['userid']) };

    const answer = CoreWS.callAjax('tool_mobile_get_tokens_for_qr_login', key, {
      siteUrl,
      noLogin: true,
    });

    return readTokens(answer, siteUrl, REASONS);
  }
}

export const CoreCustomURLSchemes = makeSingleton(ZelmarCustomURLSchemesProvider);
