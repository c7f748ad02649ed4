/*
 * Checks how security settings of a Portal and limits of the platform constrain each other. Both
 * are saved with the version that the sender last saw, and an outdated version is refused. A
 * platform change that conflicts with a Portal's settings also needs a token from a preview, which
 * stops being valid once those settings change. The tests act as a Portal administrator and as a
 * platform owner on the same server.
 */
import { expect, it } from 'vitest';
import type {
  PlatformPolicy,
  PolicyImpact,
  PortalPolicyState,
  SecurityPolicy,
} from '../../../../src/client/records/securityPolicy';
import type { PasswordRequirements } from '../../../../src/text/passwordPolicy';
import { BUILDINGS } from '../../sample/portals';
import { startTestServer, type TestServer } from '../../testing/testServer';

const PORTAL = 'PUT /politicas-seguranca';
const PLATFORM = 'PUT /plataforma/politicas-seguranca';
const PREVIEW = 'POST /plataforma/politicas-seguranca/preview-impacto';
/**
 * The server gives this same answer for an old version, a missing agreement and an outdated
 * preview token.
 */
const STALE = { status: 409, code: 'SECURITY_POLICY_VERSION_CONFLICT' };

async function signInAdministrator({ call, signIn }: TestServer) {
  const as = await signIn('roberto@ipe.example');
  const read = async () => (await call<PortalPolicyState>('GET /politicas-seguranca', { as })).data;
  const { portal, global } = await read();
  // A save sends every rule: null for those the Portal doesn't override, then its present
  // overrides, then the changes under test.
  const inherited = Object.fromEntries(Object.keys(global.defaults).map((rule) => [rule, null]));
  // The default version is the one read at sign-in. A second save must therefore pass a newer
  // version, or it is refused as stale.
  const save = (changed: Partial<SecurityPolicy>, version = portal.version) =>
    call<PortalPolicyState>(PORTAL, { as, body: { version, ...inherited, ...portal.overrides, ...changed } });
  return { as, read, save };
}

it('a Portal can choose security settings only within the platform’s limits', async () => {
  const server = await startTestServer();
  const { as, read, save } = await signInAdministrator(server);
  const refused = { status: 422, code: 'VALIDATION_ERROR' };
  // The limit for login attempts is 10, so 11 is just outside it. The next line shows that a
  // fraction of a day is refused, too.
  expect(await save({ login_max_attempts: 11 })).toMatchObject(refused);
  expect(await save({ refresh_days: 1.5 })).toMatchObject(refused);
  expect((await read()).effective.fields.login_max_attempts).toEqual({ limits: { min: 1, max: 10 } });

  const { data } = await save({ password_min_length: 12, login_max_attempts: 5 });
  expect(data.portal.overrides).toMatchObject({ password_min_length: 12, login_max_attempts: 5 });
  // This still sends the version from before the successful save, so it fails even though the
  // value itself may be fine.
  expect(await save({ password_min_length: 8 })).toMatchObject(STALE);
  const requirements = await server.call<PasswordRequirements>('GET /usuarios/requisitos-senha', { as });
  // The requirements shown to users follow the Portal's override at once.
  expect(requirements.data.min_length).toBe(12);
});

it('a platform owner can tighten a security rule only after a preview of its effects on all Portals', async () => {
  const server = await startTestServer();
  const { call, signIn } = server;
  const { read, save } = await signInAdministrator(server);
  const as = await signIn('helena@tovalin.example', BUILDINGS);
  const body = { version: 1, max_sessions_per_user_max: 3, password_require_symbol_default: true };
  const preview = async () => (await call<PolicyImpact>(PREVIEW, { as, body })).data;
  const apply = (agreement = {}) => call<PlatformPolicy>(PLATFORM, { as, body: { ...body, ...agreement } });

  // Turning the symbol off goes against the default that the owner is about to set, which gives
  // the preview a conflict to report.
  await save({ password_require_symbol: false });
  const { preview_token, ...impact } = await preview();
  expect(impact).toMatchObject({
    can_apply_directly: false,
    total_conflicting_portals: 1,
    total_conflicts: 2,
  });
  // The version is right here, but the conflicts haven't been agreed to.
  expect(await apply()).toMatchObject(STALE);
  const { version } = (await read()).portal;
  // The Portal changes its settings after the preview, so the token no longer describes the
  // effects the owner agreed to. The refused attempt must also leave the 4 in place.
  await save({ max_sessions_per_user: 4 }, version);
  expect(await apply({ auto_remediate: true, preview_token })).toMatchObject(STALE);
  expect((await read()).portal).toMatchObject({ overrides: { max_sessions_per_user: 4 } });

  const agreement = { auto_remediate: true, preview_token: (await preview()).preview_token };
  expect((await apply(agreement)).data).toMatchObject({ version: 2, remediated_portals_count: 1 });
  // Remediation lowers the Portal's 4 sessions to the new maximum of 3.
  expect((await read()).portal.overrides).toMatchObject({ max_sessions_per_user: 3 });
  // The body still says version 1, while the policy is now at version 2, so sending the same
  // change twice can't apply it twice.
  expect(await apply(agreement)).toMatchObject(STALE);
  const wrong = { version: 2, refresh_days_max: 7 };
  expect(await call(PLATFORM, { as, body: wrong })).toMatchObject({ status: 422 });
});
