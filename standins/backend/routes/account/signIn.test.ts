/*
 * Calls the sign-in, refresh, Portal and session routes of a test server and checks the status,
 * the error code and what is left open afterwards. Each test starts a server of its own, signs in
 * with accounts of the sample data and lets time pass with advanceClock instead of waiting. Where
 * a state can't be reached by a request, the test changes the backend's data directly. The order
 * of calls within a test matters, as later expectations build on tokens that earlier calls
 * replaced, used up or left valid.
 */
import { describe, expect, it } from 'vitest';
import type {
  PortalSelection,
  SessionLimitDetails,
  SessionRecord,
} from '../../../../src/client/records/account';
import { DAY, MINUTE } from '../../clock';
import { getAccountByEmail, getPortalByName } from '../../data/backendData';
import { hashPassword } from '../../passwords';
import { SAMPLE_PASSWORD } from '../../sample/people/roster';
import { BUILDINGS, SUPERMARKETS } from '../../sample/portals';
import { startTestServer } from '../../testing/testServer';

/**
 * The sample password is the default, so a test names a password just where it must be wrong.
 */
const login = (email: string, senha = SAMPLE_PASSWORD) => ({ body: { email, senha } });

describe('signing in', () => {
  // The two rows for the blocked account belong together: the block is revealed with 403 to
  // somebody who knows the password, while a wrong password gets the same 401 as an unknown
  // e-mail.
  it.each([
    ['an unknown e-mail', login('ninguem@sabia.example'), 401, 'INVALID_CREDENTIALS'],
    ['a wrong password', login('joao@sabia.example', 'errada'), 401, 'INVALID_CREDENTIALS'],
    ['an account that has no password yet', login('camila@sabia.example'), 401, 'INVALID_CREDENTIALS'],
    ['a blocked account with the right password', login('leandro@sabia.example'), 403, 'FORBIDDEN'],
    [
      'a blocked account with a wrong password',
      login('leandro@sabia.example', 'errada'),
      401,
      'INVALID_CREDENTIALS',
    ],
    ['an account without an active Portal', login('wagner@sabia.example'), 403, 'FORBIDDEN'],
  ])('refuses a sign-in with wrong data or without access: %s', async (_case, options, status, code) => {
    const { call } = await startTestServer();
    expect(await call('POST /auth/login', options)).toMatchObject({ status, code });
  });

  it('blocks sign-ins for 15 minutes after five wrong passwords, even with the correct one', async () => {
    const { call, advanceClock } = await startTestServer();
    for (let attempt = 0; attempt < 5; attempt++) {
      // The capital letter and the trailing space are deliberate. Failures must be counted under
      // the normalised address, or the lock wouldn't hit the plain spelling used below.
      await call('POST /auth/login', login('Joao@sabia.example ', 'errada'));
    }
    const locked = { status: 429, code: 'AUTH_LOGIN_RATE_LIMITED' };
    expect(await call('POST /auth/login', login('joao@sabia.example'))).toMatchObject(locked);
    // At 14 minutes the lock still holds; one more minute makes exactly 15, when it is over. The
    // refused attempts in between don't prolong it, as they are turned away before anything is
    // counted.
    advanceClock(14 * MINUTE);
    expect(await call('POST /auth/login', login('joao@sabia.example'))).toMatchObject(locked);
    advanceClock(MINUTE);
    expect(await call('POST /auth/login', login('joao@sabia.example'))).toMatchObject({ status: 200 });
  });

  it('a user with two Portals can choose one after signing in, even if a first choice was refused', async () => {
    const { call, backend } = await startTestServer();
    const { data } = await call<PortalSelection>('POST /auth/login', login('fernanda@sabia.example'));
    expect(data.portais.map(({ nome, principal }) => [nome, principal])).toEqual([
      [BUILDINGS, false],
      [SUPERMARKETS, true],
    ]);
    // Each choice sends the same selection token, which shows when it is used up: the refused
    // choice leaves it valid, the successful one spends it, and so the third call gets 422.
    const choose = (empresa_id: string) =>
      call<SessionRecord>('POST /auth/selecionar-portal', {
        body: { selection_token: data.selection_token, empresa_id },
      });
    expect(await choose('unknown')).toMatchObject({ status: 403 });
    const { id } = getPortalByName(backend.data, BUILDINGS);
    expect((await choose(id)).data.user).toMatchObject({ empresa_id: id, portal_admin: true });
    expect(await choose(id)).toMatchObject({ status: 422 });
  });
});

describe('token refresh', () => {
  it('an old refresh token still works for one minute, and returns the same new token as before', async () => {
    const { call, signIn, advanceClock: wait } = await startTestServer();
    const first = await signIn('joao@sabia.example');
    // Takes the token as a parameter, since the test goes back and forth between the replaced
    // token and its successor.
    const refresh = (refresh_token: string) =>
      call<SessionRecord>('POST /auth/refresh', { body: { refresh_token } });
    const second = await refresh(first.refresh_token);
    expect(second.data).toMatchObject({ session_id: first.session_id, user: first.user });
    expect(second.data.refresh_token).not.toBe(first.refresh_token);
    // 59 seconds after the replacement the old token still works. It must return the successor
    // already issued, not another one, so that a client that lost the first answer ends up with
    // the same token.
    wait(MINUTE - 1000);
    expect((await refresh(first.refresh_token)).data.refresh_token).toBe(second.data.refresh_token);
    // Now 61 seconds have passed since the replacement, so the minute is over for the first token,
    // while its successor goes on working.
    wait(2000);
    const refused = { status: 401, code: 'INVALID_REFRESH_TOKEN' };
    expect(await refresh(first.refresh_token)).toMatchObject(refused);
    expect(await refresh(second.data.refresh_token)).toMatchObject({ status: 200 });
    // An access token must not pass for a refresh token, although both come from the same sign-in.
    expect(await refresh(first.access_token)).toMatchObject(refused);
    wait(31 * DAY);
    expect(await refresh(second.data.refresh_token)).toMatchObject(refused);
  });

  it('an access token expires after 15 minutes, and can’t be renewed after signing out', async () => {
    const { call, signIn, advanceClock: wait } = await startTestServer();
    const session = await signIn('joao@sabia.example');
    expect(await call('GET /auth/me', { as: session })).toMatchObject({ status: 200 });
    // Exactly 15 minutes is already too late for the access token. The refresh token lives longer
    // and can still fetch a new pair.
    wait(15 * MINUTE);
    const expired = { status: 401, code: 'ACCESS_TOKEN_INVALID' };
    expect(await call('GET /auth/me', { as: session })).toMatchObject(expired);
    const { refresh_token } = session;
    const renewed = await call<SessionRecord>('POST /auth/refresh', { body: { refresh_token } });
    expect(await call('GET /auth/me', { as: renewed.data })).toMatchObject({ status: 200 });
    // logout also accepts the refresh token that was replaced
    expect((await call('POST /auth/logout', { body: { refresh_token } })).status).toBeLessThan(300);
    // The renewed access token is not old enough to expire, so this refusal shows that the end of
    // the session counts at once. The error code is the same as for an expired token.
    expect(await call('GET /auth/me', { as: renewed.data })).toMatchObject(expired);
    expect(
      await call('POST /auth/refresh', { body: { refresh_token: renewed.data.refresh_token } }),
    ).toMatchObject({ status: 401 });
  });
});

it('switching to another Portal ends the old session, unless the switch is refused', async () => {
  const { call, signIn, backend } = await startTestServer();
  const first = await signIn('fernanda@sabia.example', SUPERMARKETS);
  // The refresh leaves two tokens for one session: the current one, and the first one, which a
  // refresh would still accept within its minute.
  const { data: session } = await call<SessionRecord>('POST /auth/refresh', {
    body: { refresh_token: first.refresh_token },
  });
  const target = getPortalByName(backend.data, BUILDINGS);
  const switchTo = (empresa_id: string, refresh_token = session.refresh_token) =>
    call<SessionRecord>('POST /auth/trocar-portal', { as: session, body: { empresa_id, refresh_token } });
  // Changing the Portal is stricter than a refresh: it wants the current token, so the one just
  // replaced is refused like a forged one.
  for (const token of ['forged', first.refresh_token]) {
    expect(await switchTo(target.id, token)).toMatchObject({ status: 401, code: 'INVALID_REFRESH_TOKEN' });
  }
  expect(await switchTo('unknown')).toMatchObject({ status: 403, code: 'FORBIDDEN' });
  // After three refused switches the old session must still be open; otherwise a mistake would
  // sign the user out.
  expect(await call('GET /auth/me', { as: session })).toMatchObject({ status: 200 });
  const switched = await switchTo(target.id);
  expect(switched.data.portal).toMatchObject({ empresa_id: target.id, atual: true });
  // The old access token is refused as soon as the switch has succeeded, since its session was
  // ended along with it.
  expect(await call('GET /auth/me', { as: session })).toMatchObject({ status: 401 });
});

describe('the session limit', () => {
  // Brings about the refusal that each recovery starts from: this sample user already has as many
  // open sessions as the Portal allows, so a correct password gets 423. The details of that
  // refusal hold the open sessions and the token that recover sends back with the user's choice.
  async function meetLimit() {
    const server = await startTestServer();
    const refused = await server.call('POST /auth/login', login('priscila@ipe.example'));
    expect(refused).toMatchObject({ status: 423, code: 'SESSION_LIMIT_EXCEEDED' });
    const details = refused.details as SessionLimitDetails;
    const recover = (choice: object) =>
      server.call<SessionRecord>('POST /auth/recuperar-sessao', {
        body: { recovery_token: details.recovery_token, ...choice },
      });
    return { ...server, details, recover };
  }

  it('a user over the session limit can sign in by ending one other session', async () => {
    const { call, details, recover } = await meetLimit();
    expect(details).toMatchObject({ limite: 5, portal: { nome: BUILDINGS } });
    const ended = details.sessoes[2]?.id;
    const { data: session } = await recover({ session_id: ended });
    const { data: open } = await call<{ id: string }[]>('GET /auth/sessions', { as: session });
    // The limit is five: five open sessions, less the chosen one, plus the new one, make five
    // again.
    expect(open).toHaveLength(5);
    expect(open.map(({ id }) => id)).not.toContain(ended);
    // The recovery token was spent by the success above, so a repeat fails on the token before the
    // chosen session is even looked at.
    expect(await recover({ session_id: ended })).toMatchObject({
      status: 422,
      code: 'INVALID_RECOVERY_TOKEN',
    });
  });

  it('a user over the session limit can sign in by ending all other sessions', async () => {
    const { call, recover } = await meetLimit();
    const { data: session } = await recover({ encerrar_todas: true });
    // What remains is the session that the recovery itself opened.
    expect((await call('GET /auth/sessions', { as: session })).data).toHaveLength(1);
  });

  it('a user over the session limit can’t end another session if the password was changed in the meantime', async () => {
    const { backend, details, recover, advanceClock: wait } = await meetLimit();
    const [first, second] = details.sessoes.map(({ id }) => backend.data.sessions.get(id));
    if (!first || !second) throw new Error('The sample has sessions here.');
    // Ending one session behind the user's back has two effects: choosing this session fails
    // because it is closed, and choosing another fails because four open sessions no longer exceed
    // the limit.
    first.encerrada_em = Date.now();
    expect(await recover({ session_id: first.id })).toMatchObject({ code: 'SESSION_ALREADY_CLOSED' });
    expect(await recover({ session_id: second.id })).toMatchObject({ code: 'SESSION_LIMIT_NOT_EXCEEDED' });
    // The recovery token remembers the stored password of the time it was issued. That comparison
    // comes before the checks on the sessions, so the code changes although the limit is still not
    // exceeded.
    getAccountByEmail(backend.data, 'priscila@ipe.example').senha = hashPassword('outra senha 1');
    expect(await recover({ session_id: second.id })).toMatchObject({
      status: 409,
      code: 'CREDENTIALS_CHANGED',
    });
    // None of the refused attempts may have ended the session they named.
    expect(second.encerrada_em).toBeNull();
    // After five minutes the token itself has expired, which is found before the changed password:
    // 422 takes the place of 409.
    wait(5 * MINUTE);
    expect(await recover({ session_id: second.id })).toMatchObject({ status: 422 });
  });

  it('a user who ends sessions to enter another Portal is also signed out of the former Portal', async () => {
    const { backend, call, signIn } = await startTestServer();
    const { id: empresa_id, politica } = getPortalByName(backend.data, BUILDINGS);
    // With a limit of one, the single sign-in below fills this Portal. The later session at the
    // other Portal isn't counted against it.
    politica.overrides.max_sessions_per_user = 1;
    await signIn('fernanda@sabia.example', BUILDINGS);
    const session = await signIn('fernanda@sabia.example', SUPERMARKETS);
    const { refresh_token } = session;
    const refused = await call('POST /auth/trocar-portal', {
      as: session,
      body: { empresa_id, refresh_token },
    });
    // The refused switch leaves the current session alone until the recovery succeeds.
    expect(await call('GET /auth/me', { as: session })).toMatchObject({ status: 200 });
    const { recovery_token } = refused.details as SessionLimitDetails;
    const recovered = await call('POST /auth/recuperar-sessao', {
      body: { recovery_token, encerrar_todas: true },
    });
    expect(recovered).toMatchObject({ status: 200 });
    // This session belongs to the other Portal, so 'encerrar_todas' doesn't select it. It ends
    // because the recovery token names it as the session that the switch started from.
    expect(await call('GET /auth/me', { as: session })).toMatchObject({ status: 401 });
  });
});
