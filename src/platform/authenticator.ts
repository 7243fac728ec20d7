import { Injectable } from '@angular/core';

import { CorePlatform } from './platform';
import { makeSingleton } from './singleton';

/** How a device recognises its owner. "biometric" is a fingerprint too, on devices that don't tell more. */
export type BiometricMethod = 'finger' | 'face' | 'biometric';

/** A key of the device, and the secret that it gives to nobody but the owner. */
export interface AuthenticatorKey {
  id: string;
  secret: BufferSource;
}

/** Whom a key is for. Devices list their keys by these names, and keep one for each `id`. */
export interface AuthenticatorAccount {
  id: string;
  appName: string;
  name: string;
  fullName: string;
}

/** The same question always gets the same secret from a key. */
const ASK_FOR_SECRET = { prf: { eval: { first: new TextEncoder().encode('login') } } };
/** ES256 and RS256, of which every device has one. */
const ALGORITHMS = [-7, -257];
/** iPhones whose screen is at least this high have no button for the finger. */
const FACE_SCREEN = 812;

/** The fingerprint sensor or face recognition of this device: the browser's platform authenticator. It words its own prompts. */
@Injectable({ providedIn: 'root' })
export class AuthenticatorProvider {
  private prompt?: AbortController;

  /** Nothing on computers, and where keys can have no secret. Browsers don't tell the method, so it is the usual one. */
  async findMethod(): Promise<BiometricMethod | undefined> {
    if (!CorePlatform.isMobile() || !(await this.isUsable())) {
      return undefined;
    }
    if (/Android/.test(navigator.userAgent)) {
      return 'biometric';
    }
    const isTall = Math.max(screen.width, screen.height) >= FACE_SCREEN;

    return /iPhone/.test(navigator.userAgent) && isTall ? 'face' : 'finger';
  }

  /** Asks the owner, and makes a key. Answers nothing when it can have no secret; fails as `getSecret` does. */
  async createKey(account: AuthenticatorAccount): Promise<AuthenticatorKey | undefined> {
    const credential = (await navigator.credentials.create({
      signal: this.replacePrompt(),
      publicKey: {
        challenge: challenge(),
        rp: { name: account.appName },
        user: {
          id: new TextEncoder().encode(account.id),
          name: account.name,
          displayName: account.fullName,
        },
        pubKeyCredParams: ALGORITHMS.map((alg) => ({ type: 'public-key', alg })),
        authenticatorSelection: {
          authenticatorAttachment: 'platform',
          residentKey: 'preferred',
          userVerification: 'required',
        },
        extensions: ASK_FOR_SECRET,
      },
    })) as PublicKeyCredential;
    const id = btoa(String.fromCharCode(...new Uint8Array(credential.rawId)));
    const { prf } = credential.getClientExtensionResults();

    // Some devices tell the secret only when the key is used.
    return prf?.enabled
      ? { id, secret: prf.results?.first ?? (await this.getSecret(id)) }
      : undefined;
  }

  /** Asks the owner. Fails with a "NotAllowedError" when they cancel or aren't recognised. */
  async getSecret(keyId: string): Promise<BufferSource> {
    const id = Uint8Array.from(atob(keyId), (character) => character.charCodeAt(0));
    const credential = (await navigator.credentials.get({
      signal: this.replacePrompt(),
      publicKey: {
        challenge: challenge(),
        allowCredentials: [{ type: 'public-key', id, transports: ['internal'] }],
        userVerification: 'required',
        extensions: ASK_FOR_SECRET,
      },
    })) as PublicKeyCredential;
    const secret = credential.getClientExtensionResults().prf?.results?.first;
    if (!secret) {
      throw new Error('The key has no secret');
    }

    return secret;
  }

  /** Has the device take a key off its list that opens nothing any more, where the browser can tell it. */
  async forgetKey(keyId: string): Promise<void> {
    const credentialId = keyId.replace(/\+/g, '-').replace(/\//g, '_').replace(/=+$/, '');
    await window.PublicKeyCredential?.signalUnknownCredential?.({
      rpId: location.hostname,
      credentialId,
    });
  }

  /** Browsers refuse a prompt while an earlier one is unanswered. */
  private replacePrompt(): AbortSignal {
    this.prompt?.abort();
    this.prompt = new AbortController();

    return this.prompt.signal;
  }

  private async isUsable(): Promise<boolean> {
    if (!('PublicKeyCredential' in window)) {
      return false;
    }
    const capabilities = await PublicKeyCredential.getClientCapabilities?.();

    return (
      capabilities?.['extension:prf'] !== false &&
      PublicKeyCredential.isUserVerifyingPlatformAuthenticatorAvailable()
    );
  }
}

export const Authenticator = makeSingleton(AuthenticatorProvider);

/** Nobody checks a signature: what proves the owner is that the secret fits. */
const challenge = () => crypto.getRandomValues(new Uint8Array(32));
