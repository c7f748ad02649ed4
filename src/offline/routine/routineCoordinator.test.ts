/*
 * Tests the coordinator that keeps the worker's lists in the vault, using a real coordinator on
 * top of a test phone and a fake vault session. Entries live in `phone`, so a second coordinator
 * from `openRoutine` sees only what was really stored, while the first one may also hold lists in
 * memory. `refusal` makes transactions fail, and `transactionCount` shows how often the vault was
 * tried.
 */
import { beforeEach, expect, test } from 'vitest';
import { type RoutineRow, routineRow } from '../../form/records/executionRecords';
import { parse } from '../../text/data/schema';
import { identity, openPhone } from '../localFirst/testWork';
import type { VaultSession } from '../vault/authorization/guard';
import { OfflineContextChangedError } from '../vault/authorization/offlineContext';
import { RoutineOfflineCoordinator } from './routineCoordinator';

const sentRow = (id: string, status = 'PENDENTE') => ({ id, status, acao_disponivel: 'INICIAR' });
const row = (...sent: Parameters<typeof sentRow>) => parse(routineRow, sentRow(...sent)) as RoutineRow;

/**
 * One shared object, as the fake session recognizes this refusal by comparing with it.
 */
const lockRefused = new Error('DEVICE_AUTHENTICATION_CANCELLED_OR_FAILED');

let phone: Awaited<ReturnType<typeof openPhone>>;
/** If set, every transaction fails with it. */
let refusal: Error | null;
let transactionCount: number;
let isVaultOpen: boolean;
let routine: RoutineOfflineCoordinator;

beforeEach(async () => {
  phone = await openPhone();
  refusal = null;
  transactionCount = 0;
  isVaultOpen = false;
  routine = openRoutine();
});

/** As after a restart of the app: knows only what is stored in the vault. */
function openRoutine() {
  const vaultSession = {
    async transaction(access, work) {
      // background work doesn't ask again for a screen lock that the user has refused
      if (refusal === lockRefused && transactionCount > 0 && access === 'confirmed') {
        throw new Error('OFFLINE_SCOPE_LOCKED');
      }
      // Counted after the check above but before the failure below, so the number includes refused
      // attempts and leaves out those that were turned down without asking.
      transactionCount += 1;
      if (refusal) throw refusal;
      return phone.transaction(work);
    },
  } as VaultSession;
  return new RoutineOfflineCoordinator({
    isSupported: () => true,
    // Read anew at each call, so a test can open the vault for a coordinator that already exists.
    isVaultOpen: () => isVaultOpen,
    vaultSession: () => vaultSession,
  });
}

test('shows the worker’s lists offline as they were last downloaded or changed', async () => {
  await routine.stageAndPersistQueue(identity, 'execucoes', 'PROPRIAS', [row('a'), row('b')]);
  // Not awaited. The new coordinator below finds the terms only if they have reached the vault by
  // then.
  routine.storePortalTermsWithNextList(identity, { execucao: { singular: 'Visita' } });
  await routine.stageAndPersistScopes(identity, {
    allowed: ['PROPRIAS', 'EQUIPE'],
    hasSubordinates: true,
  });
  await routine.stageAndPersistQueue(identity, 'execucoes', 'EQUIPE', [row('a')]);
  // Names no list, as the change applies to each stored list that contains the execution. The same
  // holds for the next call, whose effect the loop below checks in both scopes.
  await routine.removeExecutionsFromRoutineSnapshots(identity, ['b']);
  await routine.confirmExecutionInProgress(identity, 'a');

  const later = openRoutine();
  expect(await later.readScopesOffline(identity)).toMatchObject({
    data: { allowed: ['PROPRIAS', 'EQUIPE'], hasSubordinates: true },
    status: { mode: 'offline-local', unlockRequired: false },
  });
  expect(await later.readNomenclaturasOffline(identity)).toEqual({ execucao: { singular: 'Visita' } });
  for (const scope of ['PROPRIAS', 'EQUIPE'] as const) {
    expect(await later.readQueueOffline(identity, 'execucoes', scope)).toMatchObject({
      items: [{ id: 'a', status: 'EM_ANDAMENTO', acao_disponivel: 'CONTINUAR' }],
    });
  }
  // A list that was never stored gives an error instead of an empty list, which would look as if
  // there were no work.
  await expect(later.readQueueOffline(identity, 'revisoes', 'PROPRIAS')).rejects.toThrow(
    'Sem conexão e sem dados locais sincronizados para esta fila neste dispositivo.',
  );
});

test('stores a long list in several entries of the vault, and removes those that are no longer needed', async () => {
  // 3000 names of 400 characters make 1.2 million characters, more than the limit checked below
  // allows for one entry, so the list has to be split.
  const rows = Array.from({ length: 3000 }, (_, place) => ({
    ...row(`${place}`),
    alvo_nome: 'x'.repeat(400),
  }));
  // Uses a new coordinator each time, so that the rows come from the vault and not from memory.
  const read = async () => (await openRoutine().readQueueOffline(identity, 'execucoes', 'PROPRIAS')).items;
  const { entries } = phone.phone;
  // Removed entries stay in the map with the JSON text "null", so they are left out. The copy also
  // keeps `before` unchanged by later writes.
  const held = () => new Map([...entries].filter(([, json]) => json !== 'null'));

  await routine.stageAndPersistQueue(identity, 'execucoes', 'PROPRIAS', rows);
  expect(await read()).toEqual(rows);
  const before = held();
  for (const json of before.values()) expect(json.length).toBeLessThan(1_000_000);

  await routine.removeExecutionsFromRoutineSnapshots(identity, ['1500']);
  expect(await read()).toEqual(rows.filter(({ id }) => id !== '1500'));
  // Only the entry that held the removed row is written again. Rows behind it must not move up
  // from one entry to the next.
  expect([...held()].filter(([key, json]) => before.get(key) !== json)).toHaveLength(1);

  await routine.stageAndPersistQueue(identity, 'execucoes', 'PROPRIAS', [row('a')]);
  expect(await read()).toEqual([row('a')]);
  // Entries of the long list that the short one doesn't need must be gone, or old rows would fill
  // the vault.
  expect(held().size).toBe(2);
});

test('ignores invalid rows in a list that a former app version has stored unchecked', async () => {
  // The cast lets a null row and a row without an id past the type check. Neither may spoil the
  // list for the valid row beside them.
  const sent = [sentRow('a'), null, { status: 'PENDENTE' }] as RoutineRow[];
  await routine.stageAndPersistQueue(identity, 'execucoes', 'PROPRIAS', sent);
  expect((await routine.readQueueOffline(identity, 'execucoes', 'PROPRIAS')).items).toEqual([row('a')]);
});

test('if the worker refuses to unlock the vault, keeps the newest list in memory until it can be stored', async () => {
  refusal = lockRefused;
  const blocked = { unlockRequired: true, offlineErrorCode: lockRefused.message };
  // Resolves in spite of the refusal: the caller has the rows from the server anyway and learns
  // from the status that they aren't stored.
  expect(await routine.stageAndPersistQueue(identity, 'execucoes', 'PROPRIAS', [row('old')])).toMatchObject(
    blocked,
  );
  expect(await routine.stageAndPersistQueue(identity, 'execucoes', 'PROPRIAS', [row('new')])).toMatchObject(
    blocked,
  );
  const read = () => routine.readQueueOffline(identity, 'execucoes', 'PROPRIAS');
  await expect(read()).rejects.toMatchObject({ unlockRequired: true });
  await expect(read()).rejects.toThrow('Desbloqueio cancelado.');
  // Two writes and two reads have led to a single attempt, so the worker was asked for the screen
  // lock only once.
  expect(transactionCount).toBe(1);
  // An explicit retry may ask again. The fake counts it only if it requests another access than
  // "confirmed", which is turned down after a refusal.
  await routine.retryUnlockAndPersist(identity);
  expect(transactionCount).toBe(2);

  refusal = null;
  expect(await routine.retryUnlockAndPersist(identity)).toMatchObject({
    mode: 'online',
    unlockRequired: false,
  });
  // The older list was replaced in memory, so it must not come back when storing succeeds at last.
  expect((await read()).items).toEqual([row('new')]);
});

test('an execution removed from a list that isn’t stored yet stays removed when the list is stored', async () => {
  refusal = lockRefused;
  // Neither call is awaited before the next, so the removal begins while the list is still being
  // written.
  const writing = routine.stageAndPersistQueue(identity, 'execucoes', 'PROPRIAS', [row('a'), row('b')]);
  const removing = routine.removeExecutionsFromRoutineSnapshots(identity, ['b']);
  // Either call may fail because of the refusal. Only what is stored afterwards matters here.
  await Promise.allSettled([writing, removing]);

  refusal = null;
  await routine.retryUnlockAndPersist(identity);
  expect((await routine.readQueueOffline(identity, 'execucoes', 'PROPRIAS')).items).toEqual([row('a')]);
});

test('stores a list that was kept in memory as soon as the vault is opened for another reason', async () => {
  refusal = lockRefused;
  const read = () => routine.readQueueOffline(identity, 'execucoes', 'PROPRIAS');
  await routine.stageAndPersistQueue(identity, 'execucoes', 'PROPRIAS', [row('a')]);
  await expect(read()).rejects.toMatchObject({ unlockRequired: true });

  refusal = null;
  isVaultOpen = true;
  const scopes = { allowed: [], hasSubordinates: false };
  // Nobody retries the list itself. Storing the scopes succeeds with the open vault and must take
  // the waiting list along.
  expect(await routine.stageAndPersistScopes(identity, scopes)).toMatchObject({ unlockRequired: false });
  expect((await read()).items).toEqual([row('a')]);
});

test('returns no list if another user has signed in since it was requested', async () => {
  refusal = new OfflineContextChangedError();
  // Null instead of a status with `unlockRequired`, as unlocking wouldn't help: the rows belong to
  // a user who is no longer signed in.
  expect(await routine.stageAndPersistQueue(identity, 'execucoes', 'PROPRIAS', [row('a')])).toBeNull();
  await expect(routine.readScopesOffline(identity)).rejects.toThrow('OFFLINE_CONTEXT_CHANGED');
});

// The codes are found anywhere in the message, with text before or after them. An error without a
// known code gets the general sentence.
test.each([
  ['OFFLINE_AUTHORIZATION_EXPIRED: grant', 'A autorização offline de 7 dias expirou.'],
  ['the vault said OFFLINE_SCOPE_LOCKED just now', 'Desbloqueio cancelado.'],
  ['something else', 'Não foi possível abrir os dados locais de Minhas Pendências neste momento.'],
])('explains the error “%s” with the message “%s”', async (message, sentence) => {
  refusal = new Error(message);
  await expect(routine.readScopesOffline(identity)).rejects.toThrow(sentence);
});
