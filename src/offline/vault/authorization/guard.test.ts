/*
 * Runs the real guard, grant manager, revocations and native store on a phone kept in memory, with
 * `server` deciding how each request ends. The guard reads `context`, `isOnline` and
 * `isAppVisible` through callbacks, so a test changes the situation just by assigning them.
 * `phone.calls` lists phone operations and requested paths in one sequence, from which the tests
 * tell how often and in what order the vault was unlocked or a grant requested. What the phone
 * holds afterwards is read from `phone.entries` for the data and `phone.grants` for the grants.
 * `beforeEach` builds everything anew, so counts start at zero in each test.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { AxiosError, type AxiosResponse } from 'axios';
import { beforeEach, expect, test, vi } from 'vitest';
import { MemoryPhone } from '../../../../standins/phone/memory/memoryPhone';
import { stubBrowser } from '../../../client/testBrowser';
import { CodedError } from '../../../text/data/codedErrors';
import { NativeOfflineStore } from '../transactions/nativeVault';
import type { VaultTransaction } from '../transactions/vaultTransaction';
import { GrantRevocations } from './grantRevocations';
import { OfflineAuthorizationGuard, type TransactionBody, type VaultAccess } from './guard';
import type { OfflineContext } from './offlineContext';
import { OfflineGrantManager } from './offlineGrantManager';

/**
 * The key includes the session number, but the scope doesn't: `work('ana', 'sabia', 2)` has the
 * key `ana:sabia:2` and the same scope as `ana`. So a second login ends the vault session,
 * although user and Portal are unchanged.
 */
const work = (usuarioId: string, empresaId = 'sabia', session = 1): OfflineContext => ({
  key: [usuarioId, empresaId, session].join(':'),
  serverId: 'tovalin-prod',
  usuarioId,
  empresaId,
});
const ana = work('ana');
const bia = work('bia');

let phone: MemoryPhone;
let store: NativeOfflineStore;
let revocations: GrantRevocations;
let guard: OfflineAuthorizationGuard;
let context: OfflineContext | null;
let isOnline: boolean;
let isAppVisible: boolean;
/** Called before the server responds: may delay the response, or reject as the HTTP client does. */
let server: (path: string) => unknown;
const onUnlocked = vi.fn();

beforeEach(() => {
  vi.restoreAllMocks();
  stubBrowser();
  phone = new MemoryPhone();
  store = new NativeOfflineStore(phone);
  revocations = new GrantRevocations(phone);
  context = ana;
  isOnline = true;
  isAppVisible = true;
  server = () => undefined;
  onUnlocked.mockReset();

  // One response serves both requests: the first reads the challenge, the second the grant. The
  // grant is named before the wait, so it belongs to the user who sent the request even if
  // `server` changes the user meanwhile.
  async function post<Result>(path: string): Promise<Result> {
    phone.calls.push(path);
    const grant = `${context?.usuarioId}@${context?.empresaId}`;
    await server(path);
    return { challenge: 'challenge', challengeId: 'challenge', grant } as Result;
  }

  guard = new OfflineAuthorizationGuard({
    store,
    grantManager: new OfflineGrantManager({ phone, post, revocations, currentContext: () => context }),
    // Must be functions: the guard asks again at each check, and a copied value would hide later
    // changes.
    context: () => context,
    online: () => isOnline,
    isAppVisible: () => isAppVisible,
    onUnlocked,
  });
});

async function transaction<Result>(
  worker: OfflineContext,
  work: TransactionBody<Result>,
  access: VaultAccess = 'unlock',
) {
  // `vaultSession` throws at once if the scope isn't the current one. Inside an async function
  // this becomes a rejection, so tests can expect both kinds of failure in the same way.
  return guard.vaultSession(worker).transaction(access, work);
}

/**
 * An undefined `code` also takes the default: `refusal(401, undefined)` carries `CODE_401`.
 */
function refusal(status: number, code = `CODE_${status}`): AxiosError {
  const response = { status, data: { error: { code } } };
  return new AxiosError('refused', undefined, undefined, null, response as AxiosResponse);
}

/** Signs in as another user, or signs out, and tells the guard as the session store would. */
function switchContext(next: OfflineContext | null) {
  // The new context must be in place before the guard is told, because the guard compares it with
  // that of its active vault session. A sign-out counts as a change of user, while a new login of
  // the same user only closes the vault and leaves the grant.
  const previous = context;
  context = next;
  if (previous && previous.usuarioId !== next?.usuarioId) {
    revocations.add({ serverId: previous.serverId, usuarioId: previous.usuarioId });
    // Passed as `afterClose`, so the revocation starts once the vault is closed, and new
    // transactions wait for its end.
    guard.contextChanged(() => revocations.applyPendingRevocations());
  } else {
    guard.contextChanged();
  }
}

const save = (vault: VaultTransaction) => vault.put('answer', 1);
const timesCalled = (name: string) => phone.calls.filter((call) => call === name).length;

test('requests one offline grant and opens the vault once for several simultaneous transactions', async () => {
  // Even the forced call must join the request that is already under way instead of starting a
  // second one.
  await Promise.all([
    guard.validate(),
    guard.validate(true),
    ...['a', 'b', 'c'].map((key) => transaction(ana, (vault) => vault.put(key, key))),
  ]);
  // The pattern matches phone operations and server paths alike, so this checks the whole exchange
  // in order: begin, challenge, proof, grant, store.
  expect(phone.calls.filter((call) => /[Aa]uthorization/.test(call))).toEqual([
    'beginAuthorization',
    '/auth/offline-authorization/challenge',
    'proveAuthorization',
    '/auth/offline-authorization',
    'updateAuthorization',
  ]);
  // Counts only from the moment the grant is stored; what happened before doesn't matter here.
  expect(
    phone.calls.slice(phone.calls.indexOf('updateAuthorization')).filter((call) => call === 'unlock'),
  ).toHaveLength(1);
  expect(phone.entries.size).toBe(3);
  expect(onUnlocked).toHaveBeenCalledOnce();
});

test('keeps using the stored offline grant while a new one is requested, then switches to it', async () => {
  // Puts a grant on the phone directly. As 'resume' requests none, the vault opens without
  // contacting the server.
  phone.grants.add('ana@sabia');
  await transaction(ana, save, 'resume');
  let respond = () => {};
  // Holds the first request, the one for the challenge, until `respond` is called.
  server = () =>
    new Promise<void>((resolve) => {
      respond = resolve;
    });
  const validation = guard.validate(true);
  await pause();
  for (const access of ['local', 'resume', 'unlock', 'confirmed'] as const) {
    await transaction(ana, (vault) => vault.put(access, access), access);
  }
  // Five entries: `answer` from the first transaction and one for each of the four accesses.
  expect(phone.entries.size).toBe(5);
  expect(timesCalled('unlock')).toBe(1);

  // Must come before `respond()`: the second request of the same exchange asks `server` again and
  // would otherwise hang on a new promise.
  server = () => undefined;
  respond();
  await validation;
  // 'local' can't open a vault, so the second unlock in the list below isn't the work of this
  // transaction: the guard itself reopened the vault to use the new grant.
  await transaction(ana, save, 'local');
  expect(phone.calls.filter((call) => call === 'updateAuthorization' || call === 'unlock')).toEqual([
    'unlock',
    'updateAuthorization',
    'unlock',
  ]);
});

// None of these counts as a withdrawal of the grant. Status and code decide together: 404
// withdraws only with `USER_NOT_FOUND`, and 403 only with one of the two codes for denied access,
// so a bare `FORBIDDEN` leaves the grant alone.
test.each([
  ['network error', new AxiosError('Network Error', AxiosError.ERR_NETWORK)],
  ['status 503', refusal(503)],
  ['status 404', refusal(404, 'NOT_FOUND')],
  ['status 408', refusal(408)],
  ['status 429', refusal(429)],
  ['expired challenge', refusal(422, 'OFFLINE_CHALLENGE_INVALID')],
  ['status 409', refusal(409)],
  ['status 413', refusal(413)],
  ['status 423', refusal(423)],
  ['status 403 from a proxy', refusal(403, 'FORBIDDEN')],
  ['storage error on the phone', new Error('disk')],
])('keeps using the offline grant if its renewal fails for a temporary reason: %s', async (_, failure) => {
  phone.grants.add('ana@sabia');
  server = () => Promise.reject(failure);
  await expect(guard.validate()).rejects.toThrow();
  await transaction(ana, save);
  await transaction(ana, save, 'local');
  await transaction(ana, save, 'confirmed');
  // Still the one request of `validate`: right after a failure, even 'confirmed' goes on with the
  // old grant instead of asking again.
  expect(timesCalled('beginAuthorization')).toBe(1);

  const now = performance.now();
  // Sets the clock 30 seconds ahead and stops it there. The three steps below then cause one more
  // request between them, because a successful one lasts for the vault session.
  vi.spyOn(performance, 'now').mockReturnValue(now + 30_000);
  server = () => undefined;
  await transaction(ana, save, 'confirmed');
  await guard.validate();
  await transaction(ana, save, 'confirmed');
  expect(timesCalled('beginAuthorization')).toBe(2);
});

// Status 401 withdraws all grants of the user, so `ana@ipe` goes too. The other two withdraw only
// the one for this Portal, so `ana@ipe` stays. The last column says whose transaction may ask the
// server again afterwards.
test.each([
  [401, undefined, 'OFFLINE_IDENTITY_REQUIRES_REVALIDATION', ['bia@sabia'], 'the program'],
  [403, 'PORTAL_ACCESS_DENIED', 'OFFLINE_AUTHORIZATION_DENIED', ['ana@ipe', 'bia@sabia'], 'the worker'],
  [
    404,
    'USER_NOT_FOUND',
    'OFFLINE_SERVER_AUTHORIZATION_UNAVAILABLE',
    ['ana@ipe', 'bia@sabia'],
    'the program',
  ],
])(
  'after the server refuses access with status %i %s, the vault stays closed with the error %s',
  async (status, code, message, grantsLeft, asksAgain) => {
    for (const grant of ['ana@sabia', 'ana@ipe', 'bia@sabia']) phone.grants.add(grant);
    server = () => Promise.reject(refusal(status, code));
    // Opens the vault first, to show that a refusal also closes one that is already open.
    await transaction(ana, save, 'resume');
    await expect(guard.validate()).rejects.toThrow(message);
    isOnline = false;
    // Without a connection the refusal must hold for every access listed, and with its own message
    // rather than a general one about a locked vault.
    for (const access of ['local', 'resume', 'unlock', 'confirmed'] as const) {
      await expect(transaction(ana, save, access)).rejects.toThrow(message);
    }
    expect([...phone.grants]).toEqual(grantsLeft);

    isOnline = true;
    server = () => undefined;
    // Being online again isn't enough: the first transaction still reports the old refusal.
    await expect(transaction(ana, save)).rejects.toThrow(message);
    const now = performance.now();
    // After a denied access, the next request takes two more seconds on the clock and an 'unlock'
    // by the worker. In the other two cases, 'confirmed' succeeds without any change of the clock.
    if (asksAgain === 'the worker') vi.spyOn(performance, 'now').mockReturnValue(now + 2000);
    await transaction(ana, save, asksAgain === 'the worker' ? 'unlock' : 'confirmed');
    await transaction(ana, save, 'local');
  },
);

test.each(['OFFLINE_AUTHORIZATION_EXPIRED', 'TIME_UNTRUSTED_REVALIDATE_ONLINE'])(
  'renews an offline grant that the phone no longer accepts (%s) as soon as it is online',
  async (code) => {
    phone.grants.add('ana@sabia');
    // Uses up the one request that a vault session normally makes, so the later ones can only be
    // due to the phone's error.
    await guard.validate();
    let isUseless = true;
    phone.beforeOperation = (operation) => {
      // Only storing a new grant makes the phone accept an unlock again.
      if (operation === 'updateAuthorization') isUseless = false;
      if (operation === 'unlock' && isUseless) throw new CodedError(code);
    };
    isOnline = false;
    await expect(transaction(ana, save)).rejects.toMatchObject({ code });
    isOnline = true;
    server = () => Promise.reject(new AxiosError('Network Error', AxiosError.ERR_NETWORK));
    await expect(transaction(ana, save)).rejects.toMatchObject({ code });
    server = () => undefined;
    // Even 'resume', which otherwise requests no grant, gets one here. That makes three requests:
    // the first `validate`, the one that met the network error, and this one.
    await transaction(ana, save, 'resume');
    expect(phone.entries.size).toBe(1);
    expect(timesCalled('beginAuthorization')).toBe(3);
  },
);

// A 503 means that the server was reached but can't issue grants; a network error means that the
// user needs a connection. Each has its own code, as screens show different texts. This network
// error carries no `ERR_NETWORK` code and must be recognised all the same.
test.each([
  ['status 503', refusal(503), 'OFFLINE_SERVER_AUTHORIZATION_UNAVAILABLE'],
  ['network error', new AxiosError('Network Error'), 'OFFLINE_AUTHORIZATION_UNAVAILABLE'],
])('without an offline grant, reports why none could be requested: %s', async (_, failure, code) => {
  server = () => Promise.reject(failure);
  await expect(transaction(ana, save)).rejects.toMatchObject({ code });
});

test('a transaction with the access “local” fails if the vault is locked, but one with “resume” opens it', async () => {
  phone.grants.add('ana@sabia');
  await expect(transaction(ana, save, 'local')).rejects.toThrow('OFFLINE_SCOPE_LOCKED');
  expect(timesCalled('unlock')).toBe(0);
  await transaction(ana, save, 'resume');
  expect(phone.entries.size).toBe(1);
  expect(timesCalled('beginAuthorization')).toBe(0);
  expect(onUnlocked).not.toHaveBeenCalled();
});

test('reopens the vault before a transaction if the phone has closed it, but not during a transaction', async () => {
  phone.grants.add('ana@sabia');
  isOnline = false;
  await transaction(ana, save);
  phone.lockVault();
  await transaction(ana, save);
  expect(timesCalled('unlock')).toBe(2);

  // The body itself throws the error of a locked vault. It must not be taken as a reason to reopen
  // the vault and run the body again, so the count stays at two.
  const interrupted = transaction(ana, async () => {
    throw new Error('OFFLINE_SCOPE_LOCKED');
  });
  await expect(interrupted).rejects.toThrow('OFFLINE_SCOPE_LOCKED');
  expect(timesCalled('unlock')).toBe(2);

  // Locks the vault at each attempt to begin. Reopening must therefore have a limit: after two
  // more unlocks the transaction fails instead of looping.
  phone.beforeOperation = (operation) => {
    if (operation === 'beginTransaction') phone.lockVault();
  };
  await expect(transaction(ana, save)).rejects.toThrow('OFFLINE_SCOPE_LOCKED');
  expect(timesCalled('unlock')).toBe(4);
});

test('runs the next transaction even if the phone failed to roll back the previous one', async () => {
  phone.beforeOperation = (operation) => {
    if (operation === 'rollbackTransaction') throw new Error('disk');
  };
  const failing = transaction(ana, () => Promise.reject(new Error('full')));
  // The caller gets the reason why the work failed, `full`, and not the `disk` error of the
  // rollback that followed.
  await expect(failing).rejects.toThrow('full');
  await transaction(ana, save);
});

test('keeps the vault open with the old grant if the phone fails to store a new one', async () => {
  phone.grants.add('ana@sabia');
  await transaction(ana, save, 'resume');
  phone.beforeOperation = (operation) => {
    if (operation === 'updateAuthorization') throw new Error('disk');
  };
  await expect(guard.validate()).rejects.toThrow('disk');
  // 'local' succeeds only in an open vault, so the failed storing hasn't closed it.
  await transaction(ana, save, 'local');
});

test.each(['DEVICE_AUTHENTICATION_CANCELLED_OR_FAILED', 'DEVICE_AUTHENTICATION_BUSY'])(
  'if unlocking by the screen lock fails (%s), asks again only when the worker wants to open the vault',
  async (code) => {
    phone.grants.add('ana@sabia');
    isOnline = false;
    phone.beforeOperation = (operation) => {
      if (operation === 'unlock') throw new CodedError(code);
    };
    await expect(transaction(ana, save, 'confirmed')).rejects.toThrow(code);
    // From here the phone would accept an unlock, so only the remembered refusal keeps the vault
    // closed.
    phone.beforeOperation = () => undefined;
    for (const access of ['confirmed', 'urgent'] as const) {
      await expect(transaction(ana, save, access)).rejects.toThrow('OFFLINE_SCOPE_LOCKED');
    }
    expect(timesCalled('unlock')).toBe(1);
    await transaction(ana, save, 'unlock');
    // The 'unlock' before has cleared the refusal, so 'confirmed' may prompt again once the phone
    // locks the vault.
    phone.lockVault();
    await transaction(ana, save, 'confirmed');
  },
);

test('doesn’t ask the worker to unlock the vault while the app is in the background', async () => {
  phone.grants.add('ana@sabia');
  isAppVisible = false;
  for (const access of ['resume', 'confirmed', 'unlock'] as const) {
    await expect(transaction(ana, save, access)).rejects.toThrow('OFFLINE_SCOPE_LOCKED');
  }
  isAppVisible = true;
  await transaction(ana, save, 'confirmed');
  // The three attempts in the background never reached the phone; this one unlock is that of the
  // visible app.
  expect(timesCalled('unlock')).toBe(1);

  isAppVisible = false;
  // A new grant normally makes the guard reopen the vault. In the background that would need a
  // prompt nobody can answer, so the grant is stored and the open vault stays in use.
  await guard.validate(true);
  await transaction(ana, save, 'confirmed');
  expect(phone.calls).toContain('updateAuthorization');
  expect(timesCalled('unlock')).toBe(1);
});

test('if the worker refuses to unlock the vault, doesn’t ask again for transactions already waiting', async () => {
  phone.grants.add('ana@sabia');
  isOnline = false;
  const refused = new CodedError('DEVICE_AUTHENTICATION_CANCELLED_OR_FAILED');
  phone.beforeOperation = (operation) => {
    if (operation === 'unlock') throw refused;
  };
  // All three are queued before the first prompt is refused. The two waiting ones must fail with
  // the same error object, without a prompt of their own.
  const saves = [transaction(ana, save, 'resume'), transaction(ana, save, 'resume'), transaction(ana, save)];
  for (const outcome of await Promise.allSettled(saves)) expect(outcome).toMatchObject({ reason: refused });
  expect(timesCalled('unlock')).toBe(1);

  phone.beforeOperation = () => undefined;
  // A 'resume' that starts after the refusal may prompt again, as the user has just entered
  // something new.
  await transaction(ana, save, 'resume');
});

test('discards a new offline grant if another user signs in before it arrives, but keeps the stored data', async () => {
  await transaction(ana, save);
  server = (path) => {
    // Compares the object, not the user, so this fires only for the first login of Ana. The
    // requests of Bia and of Ana's second login go through.
    if (path === '/auth/offline-authorization' && context === ana) switchContext(bia);
  };
  // Signing out revokes Ana's grant, and signing in starts a new vault session, which has to
  // request another one.
  switchContext(null);
  switchContext(ana);
  await expect(transaction(ana, save)).rejects.toThrow('OFFLINE_CONTEXT_CHANGED');
  // The one stored grant is that of the first transaction; the late one never reached the phone.
  expect(timesCalled('updateAuthorization')).toBe(1);
  expect([...phone.grants]).toEqual([]);

  expect(await transaction(bia, (vault) => vault.get('answer'))).toBeNull();
  await expect(transaction(ana, save)).rejects.toThrow('OFFLINE_CONTEXT_CHANGED');
  expect([...phone.grants]).toEqual(['bia@sabia']);

  const anaAgain = work('ana', 'sabia', 2);
  switchContext(anaAgain);
  // Revoking a grant leaves the entries alone: Ana finds her value again, while Bia read null
  // under the same name.
  expect(await transaction(anaAgain, (vault) => vault.get('answer'))).toBe(1);
});

test('stores nothing if another user signs in during a transaction', async () => {
  const overtaken = transaction(ana, async (vault) => {
    await save(vault);
    // Assigned without telling the guard, which must notice by itself when it checks the context
    // after the work.
    context = bia;
  });
  await expect(overtaken).rejects.toThrow('OFFLINE_CONTEXT_CHANGED');
  expect(phone.entries.size).toBe(0);

  phone.beforeOperation = (operation) => {
    // Changes the user at the last step, when the work has already succeeded. The check after the
    // task then replaces its result with an error, so that Bia's data isn't handed to a caller now
    // running for Ana.
    if (operation === 'commitTransaction') context = ana;
  };
  const tooLate = transaction(bia, async () => 'for Bia only');
  await expect(tooLate).rejects.toThrow('OFFLINE_CONTEXT_CHANGED');
});

test('keeps the new offline grant of a user who signs in again while the old one is being revoked', async () => {
  await transaction(ana, save);
  // Makes the revocation slow. Ana's new transaction must wait for it, or the late revocation
  // would delete her new grant too.
  phone.beforeOperation = (operation) => operation === 'revokeIdentity' && pause(10);
  switchContext(null);
  switchContext(ana);
  await transaction(ana, save);
  // Gives a revocation that is still running time to show its effect before the grants are
  // compared.
  await pause(10);
  expect([...phone.grants]).toEqual(['ana@sabia']);
});

// The vault session has ended in both cases, but the grant is revoked only if a different user is
// signed in. With a new login of the same user it stays, because the new vault session can use it.
test.each([
  ['another user', 'removed', bia, []],
  ['the same user', 'kept', work('ana', 'sabia', 2), ['ana@sabia']],
])('after a sign-in by %s while an offline grant is stored, the grant is %s', async (_, __, next, grants) => {
  phone.beforeOperation = async (operation) => {
    if (operation !== 'updateAuthorization' || context !== ana) return;
    switchContext(next);
    // Gives the revocation started by `switchContext` time to end before the grant is stored.
    // Removing the grant is then up to the check that follows the storing.
    await pause();
  };
  await expect(guard.validate()).rejects.toThrow('OFFLINE_CONTEXT_CHANGED');
  expect([...phone.grants]).toEqual(grants);
});

test('retries a failed revocation of an offline grant before the next unlock, unless it was renewed', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const forgetsNothing = (operation: string) => {
    if (operation === 'revokeIdentity') throw new Error('busy');
  };
  await transaction(ana, save);
  phone.beforeOperation = forgetsNothing;
  switchContext(bia);
  await transaction(bia, save);
  // The failed revocation keeps neither Bia from working nor Ana's grant from staying on the phone
  // for now.
  expect([...phone.grants]).toEqual(['ana@sabia', 'bia@sabia']);

  const anaAgain = work('ana', 'sabia', 2);
  switchContext(anaAgain);
  // Stores a new grant for Ana, which cancels her pending revocation. Bia's, which failed at the
  // last switch, is still pending.
  await transaction(anaAgain, save);
  phone.beforeOperation = () => undefined;
  phone.lockVault();
  // The unlock retries what is pending: Bia's grant goes, and Ana's renewed one stays.
  await transaction(anaAgain, save);
  expect([...phone.grants]).toEqual(['ana@sabia']);
});

test('after a change of user, revokes the former user’s offline grant even if localStorage is full', async () => {
  await transaction(ana, save);
  // The revocation must still reach the phone when nothing can be written to `localStorage`.
  localStorage.setItem = () => {
    throw new DOMException('The quota has been exceeded.', 'QuotaExceededError');
  };
  switchContext(bia);
  await transaction(bia, save);
  expect([...phone.grants]).toEqual(['bia@sabia']);
});

/** Random numbers that repeat for the same seed, so that a failure can be reproduced. */
function createSeededRandom(seed: number) {
  let state = seed;
  return (sides: number) => {
    // The seed must not be 0, as the state would then stay 0. Products stay far below 2^53, so
    // they are exact. With seed 1 the first state is 48271, and `roll(4)` returns 3.
    state = (state * 48271) % 2147483647;
    return state % sides;
  };
}

test.each([1, 2, 3])(
  'during 200 random changes of user and connection (seed %i), mixes up no data and never hangs',
  async (seed) => {
    const roll = createSeededRandom(seed);
    // Covers each kind of change: another user, another Portal, a new login of the same user, and
    // nobody signed in.
    const people = [ana, bia, work('ana', 'ipe'), work('ana', 'sabia', 2), null];
    // Waits for a timer in one of eight calls, and then for zero to five turns of the promise
    // queue, so that operations meet in ever different orders.
    const randomDelay = async () => {
      if (roll(8) === 0) await pause();
      for (let turns = roll(6); turns > 0; turns -= 1) await null;
    };
    vi.spyOn(console, 'warn').mockReturnValue();
    phone.beforeOperation = async () => {
      await randomDelay();
      if (roll(50) === 0) throw new Error('disk');
    };
    server = async () => {
      await randomDelay();
      // Reads `isOnline` after the delay, so a connection lost during the request makes it fail
      // too.
      if (!isOnline || roll(10) === 0) throw new AxiosError('Network Error', AxiosError.ERR_NETWORK);
    };

    const strayWrites: string[] = [];
    const { entries } = phone;
    // Bound before `entries.set` is replaced, so that the wrapper below calls the real method and
    // not itself.
    const write = entries.set.bind(entries);
    entries.set = (place, json) => {
      // Compares the login that the value was written for with the one that is current at the
      // moment of writing.
      if (JSON.parse(json).writtenFor !== context?.key) strayWrites.push(json);
      return write(place, json);
    };

    /** Increments a stored counter, so that lost transactions are noticed. */
    function incrementCounter(worker: OfflineContext) {
      const access = (['local', 'resume', 'unlock', 'confirmed', 'urgent'] as const)[roll(5)];
      return transaction(
        worker,
        async (vault) => {
          const before = (await vault.get('count')) as { count: number } | null;
          // The delay between reading and writing gives another transaction the chance to
          // interfere. If two ran at once, both would read 4 and write 5, and one increment would
          // be lost.
          await randomDelay();
          const count = (before?.count ?? 0) + 1;
          await vault.put('count', { count, writtenFor: worker.key });
          // The same text as the key of the entry on the phone, so successes can be matched to
          // counters at the end. Both logins of Ana share one counter.
          return `${worker.usuarioId}@${worker.empresaId}/count`;
        },
        access,
      );
    }

    const finished: Promise<PromiseSettledResult<string>[]>[] = [];
    for (let change = 0; change < 200; change += 1) {
      const kind = roll(4);
      if (kind === 0) isOnline = !isOnline;
      if (kind === 1) phone.lockVault();
      if (kind === 2) switchContext(people[roll(people.length)] ?? null);
      // May reject, for instance while nobody is signed in; without the handler, that would be an
      // unhandled rejection.
      if (kind === 3) guard.validate(true).catch(() => {});
      for (let tasks = roll(4); context && tasks > 0; tasks -= 1)
        finished.push(Promise.allSettled([incrementCounter(context)]));
      for (let rest = roll(40); rest > 0; rest -= 1) await randomDelay();
    }

    // Resolves only when every transaction has ended, so one that hangs makes the test time out.
    const outcomes = (await Promise.all(finished)).flat();
    const counted = outcomes.flatMap((outcome) => (outcome.status === 'fulfilled' ? [outcome.value] : []));
    const failures = outcomes.flatMap((outcome) =>
      outcome.status === 'rejected' ? [String(outcome.reason)] : [],
    );
    expect(strayWrites).toEqual([]);
    // Failures by disk, network, locking or a changed user are expected here. These two kinds
    // aren't, since the queue runs one transaction at a time.
    expect(failures.filter((failure) => /BUSY|waits for another/.test(failure))).toEqual([]);
    // Without enough successes, the comparison of the counters below would prove nothing.
    expect(counted.length).toBeGreaterThan(20);
    for (const [place, json] of entries) {
      // A counter may be higher than the number of successes: if the user changes during the
      // commit, the value is stored but the caller gets an error. Three successes and one such
      // case give 4. A lower count would mean a lost transaction.
      expect(JSON.parse(json).count).toBeGreaterThanOrEqual(
        counted.filter((counter) => counter === place).length,
      );
    }
  },
);
