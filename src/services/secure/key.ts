import { InjectionToken } from '@angular/core';

/** The key that encrypts what `CoreSecureStorage` holds. Scripts can use it, but never read or copy it. */
export const CORE_SECURE_KEY = new InjectionToken<Promise<CryptoKey>>('CORE_SECURE_KEY', {
  providedIn: 'root',
  factory: loadKey,
});

export function createKey(): Promise<CryptoKey> {
  return crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt']);
}

async function loadKey(): Promise<CryptoKey> {
  const opening = indexedDB.open('keys', 1);
  opening.onupgradeneeded = () => opening.result.createObjectStore('keys');
  const db = await answer(opening);
  // Made before it is known to be needed: a transaction doesn't wait for it.
  const newKey = await createKey();

  try {
    const keys = db.transaction('keys', 'readwrite').objectStore('keys');
    const key = await answer<CryptoKey | undefined>(keys.get('secure-storage'));
    if (!key) {
      await answer(keys.add(newKey, 'secure-storage'));
    }
    return key ?? newKey;
  } finally {
    db.close();
  }
}

function answer<Result>(request: IDBRequest<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error!);
  });
}
