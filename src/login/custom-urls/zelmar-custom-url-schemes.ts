import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreWSError } from '@/services/errors/errors';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreWS } from '@/services/sites/ws';
import type {} from './qr-login.contract';
import { type CoreCustomURLRequest, CoreCustomURLSchemesHandleError } from './custom-url-request';
import { CoreCustomURLSchemesProvider } from './custom-url-schemes';
import { readCustomUrl } from './read-custom-url';

const REASONS: Partial<Record<string, string>> = {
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
    const request = { siteUrl, isAuthenticationURL: true };
    const key = { qrloginkey: params['qrlogin'], userid: Number(params['userid']) };
    try {
      const { token, privatetoken: privateToken } = await CoreWS.callAjax(
        'tool_mobile_get_tokens_for_qr_login',
        key,
        { siteUrl, noLogin: true },
      );
      return { ...request, token, privateToken };
    } catch (error) {
      const reason = REASONS[(error as CoreWSError).errorcode ?? ''];
      throw new CoreCustomURLSchemesHandleError(
        reason ? new CoreError(Translate.instant(reason)) : error,
        request,
      );
    }
  }
}

export const CoreCustomURLSchemes = makeSingleton(ZelmarCustomURLSchemesProvider);
