/** Issues offline grants. A phone gets one by signing a challenge with its device key. */
import { randomUUID } from 'node:crypto';
import { isRecord } from '../../../src/text/data/records';
import { signedIn } from '../access';
import type { Session } from '../data/sessions';
import type { Api } from '../http/api';
import { Body } from '../http/body';
import { Failure, refusedValue } from '../http/failures';
import { deviceIdOf, encodeJson, isSignedBy, OFFLINE_AUDIENCE, readDeviceKey } from '../offlineGrants';

const CHALLENGE_LIFETIME_SECONDS = 5 * 60;

/**
 * What the server remembers between the two requests. The exp field is in seconds, while the clock
 * counts in milliseconds.
 */
interface Challenge {
  text: string;
  session: Session;
  devicePublicKey: string;
  exp: number;
}

export function addOfflineAuthorizationRoutes(api: Api): void {
  const { data, clock, offline } = api.service;
  // Pending challenges live only in memory, so a restart of the server makes phones ask for a new
  // one.
  const challenges = new Map<string, Challenge>();

  api.guarded('POST /auth/offline-authorization/challenge', signedIn, ({ session }, request) => {
    const body = new Body(request.body);
    const nonce = body.untrimmedText('nonce');
    // some phones send the key, and later the signature, inside an object
    const key = body.value('devicePublicKey');
    const devicePublicKey = isRecord(key)
      ? new Body(key).untrimmedText('spki')
      : body.untrimmedText('devicePublicKey');
    if (body.value('audience') !== OFFLINE_AUDIENCE || !readDeviceKey(devicePublicKey)) {
      throw refusedValue('Este aparelho não pôde ser identificado.');
    }
    // Refuses a revoked phone before it has to sign anything.
    assertNotRevoked(deviceIdOf(devicePublicKey));
    const challengeId = randomUUID();
    const exp = Math.floor(clock.now() / 1000) + CHALLENGE_LIFETIME_SECONDS;
    const challenge = encodeJson({ challengeId, nonce, exp });
    // The exact encoded text is kept, because the signature is checked against it. The session and
    // the key are kept so that the second request can't swap them.
    challenges.set(challengeId, { text: challenge, session, devicePublicKey, exp });
    return { data: { challenge, challengeId } };
  });

  api.guarded('POST /auth/offline-authorization', signedIn, (caller, request) => {
    const body = new Body(request.body);
    const challengeId = body.untrimmedText('challengeId');
    const challenge = challenges.get(challengeId);
    // Removed before any check, so a failed attempt uses up the challenge as well and each one can
    // be tried only once.
    challenges.delete(challengeId);
    const key = challenge && readDeviceKey(challenge.devicePublicKey);
    // The signature may come inside a proof object or directly in the body.
    const proof = body.has('proof') ? new Body(body.value('proof')) : body;
    // An unknown challenge, another session and a wrong signature all give the same failure. The
    // session is compared as an object, so a second sign-in of the same user doesn't count as the
    // same session.
    if (
      !key ||
      challenge.session !== caller.session ||
      !isSignedBy(key, challenge.text, proof.untrimmedText('signature'))
    ) {
      throw new Failure(422, 'OFFLINE_CHALLENGE_INVALID', 'A prova deste aparelho não foi aceita.');
    }
    // With exp at 1000 seconds, a proof that arrives at 1,000,000 milliseconds is already late.
    if (clock.now() >= challenge.exp * 1000) {
      throw new Failure(503, 'UNAVAILABLE', 'A autorização demorou demais. Tente novamente.');
    }
    const deviceId = deviceIdOf(challenge.devicePublicKey);
    // The phone may have been revoked since it asked for the challenge. Without this second check,
    // the next line would overwrite its entry and lift the revocation.
    assertNotRevoked(deviceId);
    data.devices.set(deviceId, { id: deviceId, revogado: false });
    const grant = offline.issueGrant(
      {
        sub: caller.account.id,
        empresa_id: caller.portal.id,
        device_id: deviceId,
        permissions: caller.permissions,
      },
      clock.now(),
    );
    return { data: { grant } };
  });

  // A device that isn't known yet passes, since phones are first recorded when they get a grant.
  function assertNotRevoked(deviceId: string): void {
    if (data.devices.get(deviceId)?.revogado) {
      throw new Failure(
        403,
        'OFFLINE_AUTHORIZATION_DENIED',
        'Este aparelho não tem mais permissão para trabalhar offline.',
      );
    }
  }
}
