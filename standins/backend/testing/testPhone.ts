/*
 * Plays the phone's part in offline authorization, with a key pair that lives in memory. A test
 * asks for a challenge, signs its text and exchanges the signature for a grant, either step by
 * step or at once with `enroll`.
 */
import { generateKeyPairSync, sign } from 'node:crypto';
import type { SessionRecord } from '../../../src/client/records/account';
import { OFFLINE_AUDIENCE } from '../offlineGrants';
import type { TestServer } from './testServer';

/** Simulates a phone, which keeps one device key and signs challenges with it. */
export function createTestPhone({ call }: TestServer) {
  const keys = generateKeyPairSync('ec', { namedCurve: 'P-256' });
  const devicePublicKey = keys.publicKey.export({ format: 'der', type: 'spki' }).toString('base64url');
  // The `ieee-p1363` encoding gives the bare 64 bytes of r and s, as Web Crypto does, while Node's
  // default would be DER.
  const prove = (text: string) =>
    sign('sha256', Buffer.from(text), { key: keys.privateKey, dsaEncoding: 'ieee-p1363' }).toString(
      'base64url',
    );
  const challenge = (as: SessionRecord) =>
    call<{ challenge: string; challengeId: string }>('POST /auth/offline-authorization/challenge', {
      as,
      body: { nonce: 'n-1', audience: OFFLINE_AUDIENCE, devicePublicKey },
    });
  const authorize = (as: SessionRecord, challengeId: string, signature: string) =>
    call<{ grant: string }>('POST /auth/offline-authorization', { as, body: { challengeId, signature } });
  return {
    devicePublicKey,
    challenge,
    authorize,
    prove,
    enroll: async (as: SessionRecord) => {
      const { data } = await challenge(as);
      return (await authorize(as, data.challengeId, prove(data.challenge))).data.grant;
    },
  };
}
