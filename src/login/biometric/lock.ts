/*
 * A lock that anybody can close and only a secret opens. So each new token is locked away without a question, and only
 * getting it back takes the owner's finger or face.
 */

/** A pair of keys, of which the private one is encrypted with the secret. */
export interface Lock {
  publicKey: JsonWebKey;
  privateKey: Encrypted;
}

/** A text that is encrypted for a lock. */
export interface Locked extends Encrypted {
  /** Of a pair that was made for this text alone. Its private key is forgotten. */
  publicKey: JsonWebKey;
}

interface Encrypted {
  iv: number[];
  data: number[];
}

const CURVE = { name: 'ECDH', namedCurve: 'P-256' };

export async function makeLock(secret: BufferSource): Promise<Lock> {
  const { publicKey, privateKey } = await makePair();
  const text = JSON.stringify(await exportKey(privateKey));

  return { publicKey: await exportKey(publicKey), privateKey: await encrypt(text, secret) };
}

export async function lockAway(text: string, lock: Lock): Promise<Locked> {
  const { publicKey, privateKey } = await makePair();
  const encrypted = await encrypt(text, await agree(privateKey, lock.publicKey));

  return { ...encrypted, publicKey: await exportKey(publicKey) };
}

/** Fails with any other secret than that of the lock. */
export async function unlock(locked: Locked, lock: Lock, secret: BufferSource): Promise<string> {
  const key: JsonWebKey = JSON.parse(await decrypt(lock.privateKey, secret));
  const privateKey = await crypto.subtle.importKey('jwk', key, CURVE, false, ['deriveBits']);

  return decrypt(locked, await agree(privateKey, locked.publicKey));
}

const makePair = () => crypto.subtle.generateKey(CURVE, true, ['deriveBits']);

const exportKey = (key: CryptoKey) => crypto.subtle.exportKey('jwk', key);

/** The secret that two pairs have in common. */
async function agree(privateKey: CryptoKey, other: JsonWebKey): Promise<ArrayBuffer> {
  const publicKey = await crypto.subtle.importKey('jwk', other, CURVE, false, []);

  return crypto.subtle.deriveBits({ name: 'ECDH', public: publicKey }, privateKey, 256);
}

async function encrypt(text: string, secret: BufferSource): Promise<Encrypted> {
  const iv = crypto.getRandomValues(new Uint8Array(12));
  const plain = new TextEncoder().encode(text);
  const data = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, await keyOf(secret), plain);

  return { iv: [...iv], data: [...new Uint8Array(data)] };
}

async function decrypt({ iv, data }: Encrypted, secret: BufferSource): Promise<string> {
  const cipher = { name: 'AES-GCM', iv: new Uint8Array(iv) };
  const plain = await crypto.subtle.decrypt(cipher, await keyOf(secret), new Uint8Array(data));

  return new TextDecoder().decode(plain);
}

async function keyOf(secret: BufferSource): Promise<CryptoKey> {
  return crypto.subtle.deriveKey(
    { name: 'HKDF', hash: 'SHA-256', salt: new Uint8Array(), info: new Uint8Array() },
    await crypto.subtle.importKey('raw', secret, 'HKDF', false, ['deriveKey']),
    { name: 'AES-GCM', length: 256 },
    false,
    ['encrypt', 'decrypt'],
  );
}
