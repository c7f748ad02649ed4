/**
 * Offline grants let one phone work without a connection, for one user in one Portal. The phone proves that it has its
 * device key, whose fingerprint the grant contains. Phones verify a grant's signature with the public key in their list
 * of servers.
 */
import { createHash, createPublicKey, generateKeyPairSync, type KeyObject, sign, verify } from 'node:crypto';
import type { OfflineAuthority } from '../../src/boot/serverCatalogue';

export const OFFLINE_AUDIENCE = 'tovalin-mobile-offline-v2';
const GRANT_LIFETIME_SECONDS = 7 * 24 * 60 * 60;

export interface GrantScope {
  sub: string;
  empresa_id: string;
  device_id: string;
  permissions: string[];
}

export interface GrantPayload extends GrantScope {
  v: 2;
  aud: typeof OFFLINE_AUDIENCE;
  authorized: true;
  iss: string;
  iat: number;
  exp: number;
}

export const encodeJson = (value: unknown) => Buffer.from(JSON.stringify(value)).toString('base64url');

/** Hash of the phone's public key. It never changes, so the phone finds its unsent executions under the same id. */
export const deviceIdOf = (devicePublicKey: string) =>
  createHash('sha256').update(devicePublicKey).digest('hex');

/** Signature format of browsers: r and s concatenated, where Node's default is DER. */
const withBrowserEncoding = (key: KeyObject) => ({ key, dsaEncoding: 'ieee-p1363' as const });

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
  return verify('sha256', Buffer.from(text), withBrowserEncoding(key), Buffer.from(signature, 'base64url'));
}

/** Signs and verifies the offline grants of this server. */
export class OfflineGrantSigner {
  readonly authority: OfflineAuthority;
  private readonly keys = generateKeyPairSync('ec', { namedCurve: 'P-256' });

  constructor(issuer: string) {
    const publicKey = this.keys.publicKey.export({ format: 'der', type: 'spki' }).toString('base64url');
    this.authority = { issuer, kid: deviceIdOf(publicKey).slice(0, 16), publicKey };
  }

  issueGrant(work: GrantScope, nowMs: number): string {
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
    const signature = sign('sha256', Buffer.from(content), withBrowserEncoding(this.keys.privateKey));
    return `${content}.${signature.toString('base64url')}`;
  }

  /** Returns the content of a valid grant, or null if this server didn't sign it or it has expired. */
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
