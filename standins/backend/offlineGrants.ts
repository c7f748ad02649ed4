/**
 * Grants that let one phone work offline for one person in one Portal. The phone proves that it holds its
 * device key; the grant names that key's fingerprint, and phones check its signature with the public key of
 * their catalogue.
 */
import { createHash, createPublicKey, generateKeyPairSync, type KeyObject, sign, verify } from 'node:crypto';
import type { OfflineAuthority } from '../../src/boot/serverCatalogue';

export const OFFLINE_AUDIENCE = 'tovalin-mobile-offline-v2';
const GRANT_LIFETIME_SECONDS = 7 * 24 * 60 * 60;

export interface GrantedWork {
  sub: string;
  empresa_id: string;
  device_id: string;
  permissions: string[];
}

export interface GrantPayload extends GrantedWork {
  v: 2;
  aud: typeof OFFLINE_AUDIENCE;
  authorized: true;
  iss: string;
  iat: number;
  exp: number;
}

export const encodeJson = (value: unknown) => Buffer.from(JSON.stringify(value)).toString('base64url');

/** A phone is known by its public key for ever, so its unsent work stays filed under the same name. */
export const deviceIdOf = (devicePublicKey: string) =>
  createHash('sha256').update(devicePublicKey).digest('hex');

/** Signatures are r and s side by side, as browsers make and expect them. */
const withKey = (key: KeyObject) => ({ key, dsaEncoding: 'ieee-p1363' as const });

export function readDeviceKey(devicePublicKey: string): KeyObject | null {
  try {
    const key = createPublicKey({
      key: Buffer.from(devicePublicKey, 'base64url'),
      format: 'der',
      type: 'spki',
    });
    return key.asymmetricKeyDetails?.namedCurve === 'prime256v1' ? key : null;
  } catch {
    return null;
  }
}

export function isSignedBy(key: KeyObject, text: string, signature: string): boolean {
  return verify('sha256', Buffer.from(text), withKey(key), Buffer.from(signature, 'base64url'));
}

/** Holds the key that signs this server's grants. */
export class OfflineSigner {
  readonly authority: OfflineAuthority;
  private readonly keys = generateKeyPairSync('ec', { namedCurve: 'P-256' });

  constructor(issuer: string) {
    const publicKey = this.keys.publicKey.export({ format: 'der', type: 'spki' }).toString('base64url');
    this.authority = { issuer, kid: deviceIdOf(publicKey).slice(0, 16), publicKey };
  }

  issue(work: GrantedWork, nowMs: number): string {
    const iat = Math.floor(nowMs / 1000);
    const payload: GrantPayload = {
      v: 2,
      aud: OFFLINE_AUDIENCE,
      authorized: true,
      iss: this.authority.issuer,
      ...work,
      iat,
      exp: iat + GRANT_LIFETIME_SECONDS,
    };
    const content = `${encodeJson({ alg: 'ES256', kid: this.authority.kid })}.${encodeJson(payload)}`;
    const signature = sign('sha256', Buffer.from(content), withKey(this.keys.privateKey));
    return `${content}.${signature.toString('base64url')}`;
  }

  /** What a grant of this server says, or null for any other text and for one that has run out. */
  read(grant: string, nowMs: number): GrantPayload | null {
    const end = grant.lastIndexOf('.');
    const content = grant.slice(0, Math.max(end, 0));
    if (!isSignedBy(this.keys.publicKey, content, grant.slice(end + 1))) return null;
    const payload: GrantPayload = JSON.parse(
      Buffer.from(content.split('.')[1] ?? '', 'base64url').toString(),
    );
    const isValid = payload.authorized && payload.iss === this.authority.issuer && payload.exp * 1000 > nowMs;
    return isValid ? payload : null;
  }
}
