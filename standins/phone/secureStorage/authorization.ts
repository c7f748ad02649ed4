/**
 * Stores the offline grants that a server signed for this phone, one for each user and Portal. A grant is verified
 * before it is stored and again whenever the vault is opened, as nothing else checks it later.
 */
import type { OfflineAuthority, ServerEntry } from '../../../src/boot/serverCatalogue';
import type { AuthorizationOperations, UnlockRecord } from '../../../src/native/tovalinOffline';
import { base64UrlToBytes } from '../../../src/text/data/base64';
import { sha256Hex } from '../../../src/text/data/digests';
import type { GrantPayload } from '../../backend/offlineGrants';
import { ShellFailure } from '../failure';
import { type DeviceStorage, keysStartingWith, type ScopeKey, scopeKeyOf } from './deviceStorage';
import { fromUtf8, toBase64Url, toUtf8 } from './encoding';
import { type DeviceKeys, decrypt, encrypt } from './encryption';

/**
 * Sent with each new nonce and compared with `aud` of each grant, so a grant for another use is
 * refused.
 */
const AUDIENCE: GrantPayload['aud'] = 'tovalin-mobile-offline-v2';
const SIGNATURE = { name: 'ECDSA', hash: 'SHA-256' };
/** Milliseconds. Clocks are corrected by seconds; setting one back to prolong a grant takes more. */
const CLOCK_TOLERANCE = 60_000;

interface KeptGrant {
  grant: string;
  /** The latest time at which this grant was used, to notice a clock that was set back. */
  seenAt: number;
}

const authorizationError = (reason: string) => new ShellFailure('OFFLINE_AUTHORIZATION_UNAVAILABLE', reason);
const missingGrantError = () => authorizationError('there is no grant for this scope');

/**
 * Only decodes. The content proves nothing until the signature has been verified.
 */
function parseTokenPart<Content>(part: string | undefined): Content {
  return JSON.parse(fromUtf8(base64UrlToBytes(part ?? '')));
}

async function isSignedBy(authority: OfflineAuthority, grant: string): Promise<boolean> {
  const [header, payload, signature] = grant.split('.');
  const { alg, kid } = parseTokenPart<{ alg: string; kid: string }>(header);
  // The algorithm is fixed here and not chosen by the token, and the key must be the one known for
  // this server.
  if (alg !== 'ES256' || kid !== authority.kid || !signature) return false;
  const key = await crypto.subtle.importKey(
    'spki',
    base64UrlToBytes(authority.publicKey),
    { name: 'ECDSA', namedCurve: 'P-256' },
    false,
    ['verify'],
  );
  // The signature covers the encoded text as received, so the parts must not be parsed and encoded
  // again. ES256 and Web Crypto use the same signature format, which needs no conversion.
  return crypto.subtle.verify(SIGNATURE, key, base64UrlToBytes(signature), toUtf8(`${header}.${payload}`));
}

export interface Authorization {
  operations: AuthorizationOperations;
  assertGranted(scope: ScopeKey): Promise<void>;
  /** Returns what the stored grant allows; throws if it is missing or has expired. */
  unlock(scope: ScopeKey): Promise<UnlockRecord>;
}

export function createAuthorization(
  servers: ServerEntry[],
  storage: DeviceStorage,
  keys: DeviceKeys,
): Authorization {
  // Nonces that were handed out and not yet used. They are kept in memory only, so a challenge
  // requested before a restart is refused.
  const nonces = new Set<string>();

  async function devicePublicKey() {
    const { publicKey } = await keys.getSigningKeys();
    return toBase64Url(new Uint8Array(await crypto.subtle.exportKey('spki', publicKey)));
  }

  async function check(serverId: string, grant: string): Promise<GrantPayload> {
    const authority = servers.find((server) => server.id === serverId)?.offlineAuthority;
    // A malformed grant makes `isSignedBy` throw; it is treated like a wrong signature.
    if (!authority || !(await isSignedBy(authority, grant).catch(() => false))) {
      throw authorizationError('the grant is not signed by this server');
    }
    const payload = parseTokenPart<GrantPayload>(grant.split('.')[1]);
    // The id is the digest of the base64url text of the public key, not of the key's raw bytes.
    const deviceId = await sha256Hex(toUtf8(await devicePublicKey()));
    if (payload.aud !== AUDIENCE || payload.iss !== authority.issuer || payload.device_id !== deviceId) {
      throw authorizationError('the grant is for another phone or use');
    }
    // `exp` is in seconds and the clock in milliseconds: an `exp` of 1,000 ends at 1,000,000. The
    // negation also refuses a grant whose `exp` is missing, as `NaN` is never greater.
    if (!(payload.exp * 1000 > Date.now())) {
      throw new ShellFailure('OFFLINE_AUTHORIZATION_EXPIRED', 'the grant is over');
    }
    return payload;
  }

  // `scope` is passed along with the text and has to be the same when `unlock` decrypts it.
  async function sealGrant(scope: ScopeKey, kept: KeptGrant) {
    return encrypt(await keys.getEncryptionKey(scope), toUtf8(JSON.stringify(kept)), scope);
  }

  const operations: AuthorizationOperations = {
    async beginAuthorization() {
      const nonce = toBase64Url(crypto.getRandomValues(new Uint8Array(32)));
      nonces.add(nonce);
      return { nonce, audience: AUDIENCE, devicePublicKey: await devicePublicKey() };
    },

    async proveAuthorization({ challenge }) {
      const { challengeId, nonce } = parseTokenPart<{ challengeId: string; nonce: string }>(challenge);
      // `delete` returns true only if the nonce was there, so one step checks it and uses it up.
      // It stays used even if signing fails afterwards.
      if (!nonces.delete(nonce)) {
        throw new ShellFailure('OFFLINE_CHALLENGE_INVALID', 'it belongs to no request of this phone');
      }
      const { privateKey } = await keys.getSigningKeys();
      const signature = await crypto.subtle.sign(SIGNATURE, privateKey, toUtf8(challenge));
      return { challengeId, signature: toBase64Url(new Uint8Array(signature)) };
    },

    async updateAuthorization({ serverId, grant }) {
      const { sub, empresa_id } = await check(serverId, grant);
      // User and Portal come from the verified payload and not from the call, so a grant can only
      // be stored for those it was signed for.
      const scope: ScopeKey = [serverId, sub, empresa_id];
      const sealed = await sealGrant(scope, { grant, seenAt: Date.now() });
      await storage.write(['grants'], ({ store }) => store.put(sealed, scope));
    },

    revokeLocalAuthorization: (call) =>
      storage.write(['grants'], ({ store }) => store.delete(scopeKeyOf(call))),

    // The key's last part is left out, so the grants of this user for all Portals of the server
    // are deleted.
    revokeIdentity: ({ serverId, usuarioId }) =>
      storage.write(['grants'], ({ store }) => store.delete(keysStartingWith([serverId, usuarioId]))),
  };

  return {
    operations,

    // Only looks whether a grant is stored. Signature, expiry and clock are examined in `unlock`.
    async assertGranted(scope) {
      if (!(await (await storage.database).getKey('grants', scope))) throw missingGrantError();
    },

    async unlock(scope) {
      const stored = await (await storage.database).get('grants', scope);
      if (!stored) throw missingGrantError();
      const kept: KeptGrant = JSON.parse(
        fromUtf8(await decrypt(await keys.getEncryptionKey(scope), stored, scope)),
      );
      const now = Date.now();
      // With a grant last used at 10:00:00, a clock showing 9:59:00 still passes and 9:58:59 does
      // not.
      if (now < kept.seenAt - CLOCK_TOLERANCE) {
        throw new ShellFailure('TIME_UNTRUSTED_REVALIDATE_ONLINE', 'the clock was set back');
      }
      // Checked again in full, since the grant may have expired since it was stored, or the
      // server's entry may have changed.
      const { permissions, exp } = await check(scope[0], kept.grant);
      // The later time is kept, so that a clock set back within the tolerance doesn't lower the
      // mark. Otherwise many small steps back would add up unnoticed. Encrypting comes before the
      // write, as the transaction would end while waiting for it.
      const sealed = await sealGrant(scope, { ...kept, seenAt: Math.max(now, kept.seenAt) });
      await storage.write(['grants'], async ({ store }) => {
        // if the grant was revoked meanwhile, it must not be stored again
        if (!(await store.getKey(scope))) throw missingGrantError();
        await store.put(sealed, scope);
      });
      // `expiresAt` is passed on in seconds, as it stands in the grant.
      return { usuarioId: scope[1], empresaId: scope[2], permissions, grant: kept.grant, expiresAt: exp };
    },
  };
}
