/*
 * Checks how a phone gets an offline grant and how the server treats that grant on later requests.
 * A test phone asks for a challenge, signs it and sends the proof, and gets back a signed text in
 * three parts. The tests then spoil one condition at a time: the signer, the user, the time, the
 * grant or the state of the device.
 */
import { createPublicKey, verify } from 'node:crypto';
import { expect, it } from 'vitest';
import { MINUTE } from '../clock';
import { createTestPhone } from '../testing/testPhone';
import { startTestServer } from '../testing/testServer';

it('a phone’s offline grant is signed, and names the user, the Portal and the device', async () => {
  const server = await startTestServer();
  const session = await server.signIn('joao@sabia.example');
  const grant = await createTestPhone(server).enroll(session);
  const [header = '', payload = '', signature = ''] = grant.split('.');
  const { authority } = server.backend;
  const key = createPublicKey({
    key: Buffer.from(authority.publicKey, 'base64url'),
    format: 'der',
    type: 'spki',
  });
  // The signature covers the two encoded parts with the dot between them, not the decoded JSON.
  const signed = Buffer.from(`${header}.${payload}`);
  // The ieee-p1363 encoding means that the signature is the two plain numbers one after the other,
  // as in JSON Web Tokens, and not Node's default DER form.
  expect(
    verify('sha256', signed, { key, dsaEncoding: 'ieee-p1363' }, Buffer.from(signature, 'base64url')),
  ).toBe(true);
  expect(JSON.parse(Buffer.from(payload, 'base64url').toString())).toMatchObject({
    v: 2,
    authorized: true,
    iss: 'https://api.tovalin.example',
    sub: session.user.id,
    empresa_id: session.user.empresa_id,
    device_id: expect.stringMatching(/^[0-9a-f]{64}$/),
    permissions: session.user.permissoes,
  });
});

it('accepts a phone’s signed challenge only once, within five minutes and from the user who requested it', async () => {
  const server = await startTestServer();
  const session = await server.signIn('joao@sabia.example');
  const [device, otherDevice] = [createTestPhone(server), createTestPhone(server)];
  const invalid = { status: 422, code: 'OFFLINE_CHALLENGE_INVALID' };

  const { data: first } = await device.challenge(session);
  const proof = device.prove(first.challenge);
  expect(await device.authorize(session, first.challengeId, proof)).toMatchObject({ status: 200 });
  // The same proof fails the second time because the first use removed the challenge.
  expect(await device.authorize(session, first.challengeId, proof)).toMatchObject(invalid);

  const { data: second } = await device.challenge(session);
  // The challenge is genuine, but another phone signed it, so the signature doesn't fit the key
  // sent with the request for it.
  const forged = otherDevice.prove(second.challenge);
  expect(await device.authorize(session, second.challengeId, forged)).toMatchObject(invalid);

  const { data: third } = await device.challenge(session);
  const another = await server.signIn('luana@sabia.example');
  const thirdProof = device.prove(third.challenge);
  // Here the signature is right and only the user differs.
  expect(await device.authorize(another, third.challengeId, thirdProof)).toMatchObject(invalid);

  const { data: fourth } = await device.challenge(session);
  // Exactly five minutes is already too late. The proof itself is valid, which is why the answer
  // is 503 and not the 422 of a refused proof.
  server.advanceClock(5 * MINUTE);
  const late = device.prove(fourth.challenge);
  expect(await device.authorize(session, fourth.challengeId, late)).toMatchObject({ status: 503 });
});

it('refuses a request with a forged or revoked offline grant, or one of another user', async () => {
  const server = await startTestServer();
  const session = await server.signIn('joao@sabia.example');
  const grant = await createTestPhone(server).enroll(session);
  // A genuine grant, but for another user. It serves both as a wrong grant and as the source of a
  // foreign payload.
  const othersGrant = await createTestPhone(server).enroll(await server.signIn('luana@sabia.example'));
  const callWith = (headers: object) => server.call('GET /auth/me', { as: session, headers });
  const [header, , signature] = grant.split('.');
  // João's header and signature around Luana's payload: each part is real, but the signature
  // doesn't match the content.
  const forged = [header, othersGrant.split('.')[1], signature].join('.');

  const fitting = { 'x-tovalin-offline-grant': grant, 'x-tovalin-mobile-server': 'tovalin-test' };
  expect(await callWith(fitting)).toMatchObject({ status: 200 });
  // Each case sends a single header, so a wrong grant or a wrong server name is enough on its own
  // to be refused.
  for (const headers of [
    { 'x-tovalin-offline-grant': othersGrant },
    { 'x-tovalin-offline-grant': forged },
    { 'x-tovalin-offline-grant': 'nonsense' },
    { 'x-tovalin-mobile-server': 'tovalin-other' },
  ]) {
    expect(await callWith(headers)).toMatchObject({ status: 412, code: 'OFFLINE_GRANT_INVALID' });
  }

  // The grant's signature is still valid after this, so the refusal shows that the server also
  // looks up the device's present state.
  for (const device of server.backend.data.devices.values()) device.revogado = true;
  expect(await callWith(fitting)).toMatchObject({ status: 412 });
});
