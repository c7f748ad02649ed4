/*
 * Kills the app again and again amid vault transactions, and checks that no partial transaction is
 * found afterwards. Each transaction adds to a total the number of counters it raises, so the sum
 * of the counters equals the total unless a commit was torn apart. The offline grant is obtained
 * once; each round then unlocks the vault, compares, starts writing and is killed.
 */
import type { Page } from '@playwright/test';
import type { NativeScope } from '../src/native/tovalinOffline';
import { expect, test } from './harness';

const KILLS = 100;

declare global {
  interface Window {
    /** Total of the last commit that the shell has confirmed. */
    confirmedTotal: number;
  }
}

/** Signs in as a worker, and requests the offline grant that opens the vault. */
async function signInAndAuthorize(page: Page, email: string, senha: string): Promise<NativeScope> {
  // The function runs in the page and sees nothing of the test but the credentials passed to it.
  return page.evaluate(
    async (credentials) => {
      const [server] = window.tovalinPhoneSetup.servers;
      if (!server) throw new Error('The catalogue is empty.');
      const post = async (path: string, body: object, token = '') => {
        const headers = { 'content-type': 'application/json', authorization: `Bearer ${token}` };
        const response = await fetch(server.apiUrl + path, {
          method: 'POST',
          headers,
          body: JSON.stringify(body),
        });
        return response.json();
      };
      const { user, access_token: token } = await post('/auth/login', credentials);
      const scope = { serverId: server.id, usuarioId: user.id, empresaId: user.empresa_id };
      const native = <Result>(operation: string, call: object) =>
        Capacitor.nativePromise<Result>('TovalinOffline', operation, { ...scope, ...call });
      // The order is fixed, as each answer is the input of the next call: request, challenge,
      // proof, grant.
      const request = await native<object>('beginAuthorization', {});
      const { data } = await post('/auth/offline-authorization/challenge', request, token);
      const proof = await native<object>('proveAuthorization', data);
      const grant = await post('/auth/offline-authorization', proof, token);
      await native('updateAuthorization', grant.data);
      return scope;
    },
    { email, senha },
  );
}

/**
 * Opens the vault, and returns the sum of its counters and the stored total. Then keeps raising some counters and the
 * total in transactions until the app is killed.
 */
async function startCounterTransactions(page: Page, scope: NativeScope) {
  return page.evaluate(async (identity) => {
    const native = <Result>(operation: string, call: object = {}) =>
      Capacitor.nativePromise<Result>('TovalinOffline', operation, { ...identity, ...call });
    const counterKeys = Array.from({ length: 30 }, (_, index) => `counter-${index}`);

    async function transaction(raise: boolean) {
      const open = await native<{ transactionId: string }>('beginTransaction');
      // A missing entry counts as 0, so a new vault starts with sum and total equal.
      const read = async (key: string) =>
        Number((await native<{ json?: string }>('getEntry', { ...open, key })).json ?? 0);
      const write = (key: string, value: number) =>
        native('putEntry', { ...open, key, json: JSON.stringify(value) });

      const raised = raise ? counterKeys.filter(() => Math.random() < 0.5) : [];
      // Promise.all keeps the order, so the total comes first. The returned sum dates from before
      // the raise and matches the total only if raise is false.
      const [total, ...counters] = await Promise.all(['total', ...counterKeys].map(read));
      const newTotal = (total ?? 0) + raised.length;
      // With a total of 40 and 12 raised counters, 13 entries are written, the total as 52.
      await Promise.all([
        ...raised.map((key) => write(key, (counters[counterKeys.indexOf(key)] ?? 0) + 1)),
        write('total', newTotal),
      ]);
      await native('commitTransaction', open);
      window.confirmedTotal = newTotal;
      return { total: newTotal, sum: counters.reduce((sum, counter) => sum + counter, 0) };
    }

    await native('unlock');
    const begun = performance.now();
    const kept = await transaction(false);
    const took = performance.now() - begun;
    // Not awaited, so that evaluate returns while the writing goes on.
    (async () => {
      for (;;) await transaction(true);
    })();
    return { ...kept, took };
  }, scope);
}

test('the vault stores a transaction completely or not at all if the app is killed', async ({
  phone,
  backend,
}) => {
  // a hundred restarts take time on a busy machine
  test.slow();
  // blocks the program, which would use the vault, too: only the shell is tested
  await phone.page.context().route('**/assets/**', (route) => route.abort());
  await phone.open();
  const worker = backend.users.find(({ email }) => email === 'joao@sabia.example');
  const scope = await signInAndAuthorize(phone.page, worker?.email ?? '', worker?.password ?? '');

  let confirmed = 0;
  for (let kill = 0; kill <= KILLS; kill += 1) {
    const { sum, total, took } = await startCounterTransactions(phone.page, scope);
    expect(sum).toBe(total);
    // May exceed the confirmed total if the kill fell between a commit and its confirmation.
    expect(total).toBeGreaterThanOrEqual(confirmed);
    // Up to three times the length of one transaction, so kills hit different phases.
    await phone.page.waitForTimeout(Math.random() * 3 * took);
    // One synchronous run: no confirmation can slip in between the kill and the reading.
    confirmed = await phone.page.evaluate(() => {
      window.phone.kill();
      return window.confirmedTotal;
    });
    await phone.page.reload();
  }
  // Shows that transactions were really committed; otherwise zeros would pass every check.
  expect(confirmed).toBeGreaterThan(KILLS);
});
