/*
 * Checks what the worker is told about saving and offline readiness, from the pure label functions
 * up to the flows that open an execution. The label tests are tables of input and expected text.
 * The watcher tests send events to a bare EventTarget and count how often the phone's copy is read
 * and what is reported. The opening tests share loaderOf, whose fake phone storage succeeds unless
 * a test makes one call fail, and compare the reported availabilities with the calls that reached
 * the storage.
 */
import { setImmediate as allSettled } from 'node:timers/promises';
import { AxiosError, type AxiosResponse } from 'axios';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { ExecutionStructure } from '../../form/records/executionRecords';
import { form, question, section } from '../../form/testForm';
import { openExecutionFromPhone, openExecutionFromServer, type RunnerStructureLoader } from './openFlow';
import { watchRunnerOfflineReadiness } from './readinessWatcher';
import { runnerSaveStatusLabel } from './saveStatus';
import { type OfflineAvailability, offlineUnavailableReason } from './unavailableReason';

type Status = Parameters<typeof runnerSaveStatusLabel>[0];
/**
 * Base of each row below: nothing queued, on a phone that stores answers. A row states only what
 * differs from it.
 */
const idle: Status = { operations: [], autosave: 'idle', nativeOffline: true };
const progress = { unsaved: false, confirmed: 3, total: 5, verifying: false };

// Several rows combine two conditions to pin down which one wins: a conflict beats a failed
// autosave, unsaved changes beat a running upload, and a pending operation beats an autosave in
// progress. Swapping checks in the label function would break these rows.
test.each<[string, Partial<Status>]>([
  [
    'Conflito — resposta local preservada',
    { operations: [{ state: 'PENDING' }, { state: 'CONFLICT' }], autosave: 'error' },
  ],
  [
    'Há alterações ainda não gravadas',
    { progress: { ...progress, unsaved: true }, operations: [{ state: 'SENDING' }] },
  ],
  [
    'Salvo no aparelho, aguardando sincronização · 3/5 confirmadas',
    { progress, operations: [{ state: 'PENDING' }], autosave: 'saving' },
  ],
  [
    'Resposta não aceita pelo servidor — preservada neste aparelho',
    { progress, operations: [{ state: 'PENDING', last_error_message: 'Escolha outra opção.' }] },
  ],
  ['3/5 respostas confirmadas no servidor', { progress, operations: [{ state: 'CONFIRMED' }] }],
  ['Salvo no servidor · preparando offline', { autosave: 'saved' }],
  ['Sem alterações pendentes', { availability: { state: 'ready' } }],
])('a form shows the save status “%s” in the state %j', (label, status) => {
  expect(runnerSaveStatusLabel({ ...idle, ...status })).toBe(label);
});

// The codes with SOMETHING in them stand for codes without a text of their own: they must still
// get a general explanation, which differs by prefix. Only the start of each text is compared.
test.each([
  ['OFFLINE_SCOPE_LOCKED', 'Desbloqueie o acesso local'],
  ['OFFLINE_CONTEXT_CHANGED', 'O contexto mudou.'],
  ['LOCALFIRST_EXECUTION_CANCELLED', 'Esta execução foi cancelada no servidor.'],
  ['LOCALFIRST_SOMETHING_NEW', 'Não foi possível verificar esta execução local agora.'],
  ['DBFIRST_SCOPE_SOMETHING_NEW', 'O envio exige validação de acesso ou da preparação.'],
  ['OFFLINE_SOMETHING_BLOCKED', 'Não foi possível confirmar a cópia local.'],
  ['NETWORK_UNAVAILABLE', 'Não foi possível confirmar a cópia local.'],
])('explains the failure code %s with “%s…”', (code, start) => {
  expect(offlineUnavailableReason(new Error(code)).reason).toMatch(new RegExp(`^${start}`));
});

test('checks the phone’s copy of a form only once more after several changes during a check', async () => {
  const target = new EventTarget();
  const identity = { serverId: 'tovalin-prod', usuarioId: 'ana', empresaId: 'sabia' };
  // Each read replaces this function with its own resolver, so the test decides when the current
  // check ends.
  let finishLook = () => {};
  const read = vi.fn(async () => {
    await new Promise<void>((resolve) => {
      finishLook = resolve;
    });
    // Evaluated after the wait, so it holds the number of reads begun by then: the first check
    // would report [1], the second [2].
    return { operations: [read.mock.calls.length], readinessError: null };
  });
  const operations = vi.fn();
  const availability = vi.fn();
  const stop = watchRunnerOfflineReadiness({ target, identity, read, operations, availability });
  const settled = (detail: object) =>
    target.dispatchEvent(new CustomEvent('tovalin-offline-outbox-settled', { detail }));
  // A change in another user's outbox must not cause a check.
  settled({ ...identity, usuarioId: 'bia' });
  await allSettled();
  expect(read).not.toHaveBeenCalled();

  settled(identity);
  await allSettled();
  // These events arrive while the first read hangs. They raise the watcher's event count from 1 to
  // 4 but start no check of their own. When the first read ends, its result is stale and dropped,
  // and a single second read covers all three.
  for (let time = 0; time < 3; time += 1) settled(identity);
  for (let look = 0; look < 2; look += 1) {
    finishLook();
    await allSettled();
  }
  // One call with the one argument [2]: the operations of the stale first check were never passed
  // on.
  expect(operations.mock.calls).toEqual([[[2]]]);
  expect(availability).toHaveBeenLastCalledWith({ state: 'ready' });
  stop();
  settled(identity);
  await allSettled();
  expect(read).toHaveBeenCalledTimes(2);
});

// The number is how many reads fail before one succeeds; infinity means that no read succeeds. The
// first two codes leave an open form usable at once, whereas the other two lead to a second check,
// which fails for the expired authorization and succeeds for the denied one.
test.each([
  ['DEVICE_AUTHENTICATION_CANCELLED_OR_FAILED', 'ready', Number.POSITIVE_INFINITY],
  ['ILLUSTRATIONS_NOT_READY', 'ready', Number.POSITIVE_INFINITY],
  ['OFFLINE_AUTHORIZATION_EXPIRED', 'unavailable', Number.POSITIVE_INFINITY],
  // a single failure doesn't interrupt the worker
  ['OFFLINE_AUTHORIZATION_DENIED', 'ready', 1],
])('if the phone reports error %s after going offline, a form is shown as %s', async (code, state, times) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const target = new EventTarget();
  const told: string[] = [];
  let looks = 0;
  const stop = watchRunnerOfflineReadiness({
    target,
    identity: { serverId: 'tovalin-prod', usuarioId: 'ana', empresaId: 'sabia' },
    async read() {
      looks += 1;
      if (looks <= times) throw new Error(code);
      return { operations: [] };
    },
    operations: () => {},
    availability: (availability) => told.push(availability.state),
  });
  onTestFinished(stop);
  target.dispatchEvent(new Event('offline'));
  // Must exceed the watcher's delay of 3000 ms, or the repeated check would not have run yet.
  await vi.advanceTimersByTimeAsync(5000);
  // Expects exactly one final state, so a first failure that is going to be checked again must not
  // be reported as unavailable.
  expect(told.filter((each) => each !== 'preparing')).toEqual([state]);
});

/**
 * Holds just the fields that the opening flow reads, hence the cast. The id has to match the
 * execution_id in the fake preparation, or the flow would discard that preparation.
 */
const structure = (status: string): ExecutionStructure => {
  const text = question('text');
  const snapshot = form(section('section', [text]));
  const execution = { id: 'execution', status, formulario_snapshot: snapshot, respostas: [] };
  return { execution, sections: snapshot.secoes } as unknown as ExecutionStructure;
};

/**
 * Returns the fake storage beside the loader, so that a test can make its calls fail or inspect
 * them. It has neither mayBegin nor holds: the flow then starts without waiting and requests every
 * question. The revision is 64 hexadecimal digits because the flow refuses anything else.
 */
function loaderOf(changes: Partial<RunnerStructureLoader>) {
  const seen: OfflineAvailability[] = [];
  const local = {
    read: vi.fn(async () => structure('EM_ANDAMENTO')),
    cache: vi.fn(async () => {}),
    block: vi.fn(async () => {}),
    verify: vi.fn(async () => {}),
    prepare: vi.fn(async (question_id: string) => ({
      protocol: 1,
      execution_id: 'execution',
      question_id,
      base_revision: 'a'.repeat(64),
      respostas: [],
    })),
  };
  const loader: RunnerStructureLoader = {
    id: 'execution',
    getOnline: async () => structure('EM_ANDAMENTO'),
    local,
    onAvailability: (availability) => seen.push(availability),
    ...changes,
  };
  return { loader, local, seen };
}

test('after a form was opened online, prepares it for offline work in the background', async () => {
  const { loader, local, seen } = loaderOf({});
  expect((await openExecutionFromServer(loader)).execution.status).toBe('EM_ANDAMENTO');
  // Opening resolves without waiting for the preparation, so the test has to poll for its end.
  await vi.waitFor(() => expect(seen.at(-1)).toEqual({ state: 'ready' }));
  const offer = expect.objectContaining({ questionId: 'text', baseRevision: 'a'.repeat(64) });
  expect(local.cache).toHaveBeenCalledWith(expect.anything(), [offer], expect.any(String));
});

test('shows no offline status for a form while the phone’s copy is missing or incomplete', async () => {
  const { loader, local, seen } = loaderOf({});
  local.read.mockRejectedValueOnce(new Error('OFFLINE_STRUCTURE_UNAVAILABLE'));
  await expect(openExecutionFromPhone(loader)).rejects.toThrow();
  // The second case has a readable copy whose verification fails. It is refused only because the
  // execution is still PENDENTE; one in progress would open and report why it is unavailable.
  local.read.mockResolvedValueOnce(structure('PENDENTE'));
  local.verify.mockRejectedValueOnce(new Error('ILLUSTRATIONS_NOT_READY'));
  await expect(openExecutionFromPhone(loader)).rejects.toThrow();
  expect(seen).toEqual([]);
});

test('opens the phone’s copy offline, but blocks it if the server no longer has the execution', async () => {
  const cut = loaderOf({});
  expect((await openExecutionFromPhone(cut.loader)).execution.id).toBe('execution');
  expect(cut.seen.at(-1)).toEqual({ state: 'ready' });

  // Both refusals have status 404, so only the code in the response body can tell them apart. Each
  // call builds its own loader, which keeps the counts of block separate.
  const refusedWith = (code: string) => {
    const response = { status: 404, data: { error: { code } } } as AxiosResponse;
    const failure = new AxiosError(code, undefined, undefined, null, response);
    return loaderOf({ getOnline: () => Promise.reject(failure) });
  };
  const lost = refusedWith('EXECUTION_NOT_FOUND');
  await expect(openExecutionFromServer(lost.loader)).rejects.toThrow('EXECUTION_NOT_FOUND');
  expect(lost.local.block).toHaveBeenCalledOnce();
  // NOT_FOUND may mean the address, not the execution
  const refused = refusedWith('NOT_FOUND');
  await expect(openExecutionFromServer(refused.loader)).rejects.toThrow('NOT_FOUND');
  expect(refused.local.block).not.toHaveBeenCalled();
});
