/*
 * Checks which identities, permissions and grants may be used with offline records of an
 * execution. A valid binding, an input built from it and a matching unlock record are shared by
 * the tests, and each table row overrides a part of them. A row therefore fails because of its own
 * change, while the unchanged fixtures have to pass.
 */
import { expect, test } from 'vitest';
import { encodeJson, OfflineGrantSigner } from '../../../standins/backend/offlineGrants';
import {
  assertGrantBinding,
  assertMayReadExecutions,
  type OfflineBindingInput,
  requireOfflineBinding,
} from './binding';

const binding = {
  serverId: 'tovalin-prod',
  issuer: 'https://api.tovalin.example',
  usuarioId: 'A1B2C3D4-0000-4000-8000-00000000000A',
  empresaId: '5e1f0000-0000-7000-9000-000000000001',
  deviceId: 'd'.repeat(64),
  executionId: '00000000-0000-4000-8000-000000000001',
  snapshotDigest: '0'.repeat(64),
};
const input: OfflineBindingInput = { ...binding, canOperateExecutions: true };
/**
 * Claims that tie the grant to user, Portal and phone. Their permissions are empty because the
 * checks take permissions from the unlock record, not from the grant.
 */
const work = {
  sub: binding.usuarioId,
  empresa_id: binding.empresaId,
  device_id: binding.deviceId,
  permissions: [],
};
/**
 * The expiry of 0 lies far in the past and is still accepted, as assertGrantBinding doesn't check
 * expiry.
 */
const unlocked = {
  usuarioId: binding.usuarioId,
  empresaId: binding.empresaId,
  permissions: ['EXECUCOES_INICIAR', 'EXECUCOES_RESPONDER'],
  grant: new OfflineGrantSigner(binding.issuer).issueGrant(work, Date.now()),
  expiresAt: 0,
};

test('requireOfflineBinding leaves out fields that aren’t part of a binding', () => {
  expect(requireOfflineBinding(input)).toEqual(binding);
});

test.each<[string, Partial<OfflineBindingInput>, boolean]>([
  ['a user who may not fill executions', { canOperateExecutions: false }, false],
  ['a server id of 80 characters', { serverId: 'a'.repeat(80) }, true],
  ['a server id of 81 characters', { serverId: 'a'.repeat(81) }, false],
  ['no server id', { serverId: undefined }, false],
  ['an issuer of 255 characters', { issuer: `https://${'a'.repeat(247)}` }, true],
  ['an issuer of 256 characters', { issuer: `https://${'a'.repeat(248)}` }, false],
  ['an issuer without encryption', { issuer: 'http://api.tovalin.example' }, false],
  ['an issuer with a blank', { issuer: 'https://api tovalin' }, false],
  ['a device id in capitals', { deviceId: 'D'.repeat(64) }, false],
  ['a local execution id', { executionId: 'OFFLINE-1' }, false],
])('offline records may belong to %s: $2', (_, change, isAccepted) => {
  // The cast is needed because a row may set a required field to undefined, as the one without a
  // server id does.
  const check = () => requireOfflineBinding({ ...input, ...change } as OfflineBindingInput);
  if (isAccepted) expect(check).not.toThrow();
  else expect(check).toThrow('START2_IDENTITY_DENIED');
});

// The last two rows differ only in their second permission, which shows that ATIVIDADES_VISUALIZAR
// alone doesn't allow reading executions.
test.each([
  [['EXECUCOES_INICIAR', 'EXECUCOES_RESPONDER'], true],
  [['ATIVIDADES_VISUALIZAR', 'EXECUCOES_VISUALIZAR'], true],
  [['ATIVIDADES_VISUALIZAR', 'REVISOES_ALTERAR'], false],
])('the permissions %j allow reading the executions on the phone: %s', (permissions, isAllowed) => {
  const check = () => assertMayReadExecutions(input, { ...unlocked, permissions });
  if (isAllowed) expect(check).not.toThrow();
  else expect(check).toThrow();
});

/**
 * Builds a grant whose first and last parts are empty, since parseOfflineGrant reads only the part
 * between the dots. The change is spread last, so it can replace a claim or add one.
 */
const grantWith = (change: object) => {
  const payload = { v: 2, aud: 'tovalin-mobile-offline-v2', authorized: true, iss: binding.issuer, ...work };
  return { grant: `.${encodeJson({ ...payload, ...change })}.` };
};

// Permissions and Portal are compared before the grant is parsed, so those rows expect
// START2_PERMISSION_DENIED. Unreadable grants must end in the coded error too: with no grant,
// `split` throws inside the try block, and the content stays undefined.
test.each<[string, Partial<typeof unlocked>, string | null]>([
  ['the grant that the server issued', {}, null],
  ['a grant with accents and without signature', grantWith({ nome: 'Conceição ÿÿ?>' }), null],
  ['all permissions', { permissions: ['*'] }, null],
  ['a missing permission', { permissions: ['EXECUCOES_RESPONDER'] }, 'START2_PERMISSION_DENIED'],
  ['no permissions', { permissions: undefined }, 'START2_PERMISSION_DENIED'],
  ['the id of another Portal', { empresaId: binding.usuarioId }, 'START2_PERMISSION_DENIED'],
  ['a grant for another phone', grantWith({ device_id: 'e'.repeat(64) }), 'START2_GRANT_BINDING_INVALID'],
  ['a grant of another server', grantWith({ iss: 'https://other' }), 'START2_GRANT_BINDING_INVALID'],
  ['a grant that says "true"', grantWith({ authorized: 'true' }), 'START2_GRANT_BINDING_INVALID'],
  ['no grant', { grant: undefined }, 'START2_GRANT_BINDING_INVALID'],
  ['a text that is no grant', { grant: 'a.b!.c' }, 'START2_GRANT_BINDING_INVALID'],
  ['a grant that is a list', { grant: `.${encodeJson([])}.` }, 'START2_GRANT_BINDING_INVALID'],
])('opening the vault with %s gives the error $2', (_, change, code) => {
  // Each row needs an unlock object of its own, because the parsed payload is memoised by that
  // object. Changing the shared one in place could return the payload of an earlier row.
  const check = () => assertGrantBinding(input, { ...unlocked, ...change } as typeof unlocked);
  if (code) expect(check).toThrow(code);
  else expect(check).not.toThrow();
});
