/*
 * Tests how the worker's executions are combined from the phone's work package, the server's list
 * and the answers already begun. `phoneWith` simulates a phone whose content advances with each
 * `sync`, and `read` passes it to `loadOwnExecutions`, offline unless a test says otherwise.
 * Several tests feed one result into the next read as `shown` and `lastRead`, so the order of
 * their steps matters.
 */
import { expect, test, vi } from 'vitest';
import type { RoutineRow } from '../../../form/records/executionRecords';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import type { WorkItem } from '../../../offline/workPackage/workPackageRecords';
import { CodedError } from '../../../text/data/codedErrors';
import { addWorkPackageStatusToRows, loadOwnExecutions, markRowsAsAwaitingDownload } from './workIndex';

const identity = {
  serverId: 's',
  usuarioId: 'joao',
  empresaId: 'p',
  canOperateExecutions: true,
} satisfies OfflineIdentity;

/**
 * Builds an item that is downloaded and can be started; `marks` override single fields.
 */
const item = (id: string, marks: Partial<WorkItem> = {}) =>
  ({
    id,
    status: 'PENDENTE',
    operational: 'READY',
    conflict: null,
    eligibility_code: null,
    routine: { id, acao_disponivel: 'INICIAR' },
    ...marks,
  }) as WorkItem;

/** Creates a phone whose work package changes to the next of `contents` with each download. */
function phoneWith(...contents: WorkItem[][]) {
  let place = 0;
  // A function, so that each call sees the current `place`. The revision follows it: `r0` before
  // the first download, `r1` after it.
  const index = () => ({
    items: contents[place] ?? [],
    complete: false,
    manifestHash: null,
    indexRevision: `r${place}`,
  });
  const workPackage = {
    readRoutine: vi.fn(async () => index()),
    readRoutineIndexRevision: vi.fn(async () => index().indexRevision),
    sync: vi.fn(async () => {
      // Stops at the last entry: with two `contents`, `place` goes 0, 1, 1. With one it stays 0,
      // so downloads change nothing.
      place = Math.min(place + 1, contents.length - 1);
      return null;
    }),
  };
  return {
    workPackage,
    answers: { listReadyExecutionIds: async () => ['begun'] },
    withOpenVault: (_: OfflineIdentity, read: () => Promise<never>) => read(),
    // The server always lists `a` and `b`, both still awaiting their download.
    readServerList: () => markRowsAsAwaitingDownload(['a', 'b'].map((id) => item(id).routine)),
    onDownloadFailure: vi.fn(),
  };
}

const read = (phone: ReturnType<typeof phoneWith>, wanted: object = {}) =>
  loadOwnExecutions(phone as never, { identity, authSignature: 'rights', offline: true, ...wanted });

test('offline, reports an error if the phone has never downloaded any executions', async () => {
  const phone = phoneWith([], [item('a')]);
  await expect(read(phone)).rejects.toMatchObject({
    code: 'OFFLINE_DATA_NOT_SYNCED',
    message: 'Conjunto de trabalho ainda não recebido neste aparelho.',
  });
  // The second content holds `a`, but only a download could reach it, and none is tried offline.
  expect(phone.workPackage.sync).not.toHaveBeenCalled();
});

test('during the first download to the phone, enables each execution as soon as it has arrived', async () => {
  const phone = phoneWith([], [item('a')]);
  const failure = new CodedError('WORK_PACKAGE_PREPARATION_PARTIAL');
  // The rejection replaces the mock's own code for one call, so `place` stays 0 and the phone
  // remains empty after the first read.
  phone.workPackage.sync.mockRejectedValueOnce(failure);
  const first = await read(phone, { offline: false });
  expect(first.rows).toMatchObject([
    { id: 'a', acao_disponivel: null },
    { id: 'b', acao_disponivel: null },
  ]);
  expect(phone.onDownloadFailure).toHaveBeenCalledExactlyOnceWith(failure);

  // This download succeeds and moves the phone to the content with `a`. As `b` never arrives, it
  // stays disabled in the second read.
  await phone.workPackage.sync();
  const second = await read(phone, { offline: false, shown: first.rows, lastRead: first });
  expect(second.rows).toMatchObject([
    { id: 'a', acao_disponivel: 'INICIAR' },
    { id: 'b', acao_disponivel: null },
  ]);
});

test('reads the list of executions from the phone’s storage again only if it has changed', async () => {
  const phone = phoneWith([item('a')], [item('a'), item('b')]);
  const lastRead = await read(phone);
  // A copy has the same content but another identity, so `toBe(shown)` below proves that the rows
  // on display are returned, not those of `lastRead`.
  const shown = structuredClone(lastRead.rows);
  expect((await read(phone, { shown, lastRead })).rows).toBe(shown);
  expect(phone.workPackage.readRoutine).toHaveBeenCalledOnce();

  // the runner has marked a row as started in the cached list
  const marked = [{ ...shown[0], status: 'EM_ANDAMENTO' } as RoutineRow];
  // The revision is still `r0`, yet the differing status keeps the shown rows from being reused.
  expect((await read(phone, { shown: marked, lastRead })).rows).toMatchObject([{ status: 'PENDENTE' }]);
  // `lastRead` was made offline, so it doesn't serve an online read. This read also downloads,
  // which moves the phone to `r1`; the next line needs that to find two rows.
  expect((await read(phone, { shown, lastRead, offline: false })).offline).toBe(false);
  expect((await read(phone, { shown, lastRead })).rows).toHaveLength(2);
});

test('offline, an execution that was started online can be continued even if it wasn’t downloaded', async () => {
  const seen = { operational: 'RECEIVED_ONLY' } as const;
  // Neither item was downloaded, but `listReadyExecutionIds` names `begun`, which alone makes it
  // available offline.
  const phone = phoneWith([item('begun', seen), item('seen', seen)]);
  expect((await read(phone)).rows).toMatchObject([
    { status: 'EM_ANDAMENTO', acao_disponivel: 'CONTINUAR', _work_package_operational: 'READY' },
    { status: 'PENDENTE', acao_disponivel: null },
  ]);
  // Online, both can be started as listed, and `begun` keeps its original operational state.
  expect((await read(phone, { offline: false })).rows).toMatchObject([
    { acao_disponivel: 'INICIAR', _work_package_operational: 'RECEIVED_ONLY' },
    { acao_disponivel: 'INICIAR' },
  ]);
});

test('offline, disables the worker’s own executions that weren’t downloaded, but not those of colleagues', () => {
  const items = [
    item('ready'),
    item('seen', { operational: 'RECEIVED_ONLY' }),
    item('refused', { conflict: 'WORK_PACKAGE_STATUS_CHANGED' }),
    item('ritas', { conflict: 'WORK_PACKAGE_STATUS_CHANGED' }),
  ];
  // Only the row `ritas` belongs to someone else, so the same conflict disables `refused` but not
  // `ritas`.
  const rows = items.map(
    ({ id }) =>
      ({ id, acao_disponivel: 'INICIAR', usuario_id: id === 'ritas' ? 'rita' : 'joao' }) as RoutineRow,
  );
  const actions = (offline: boolean) =>
    addWorkPackageStatusToRows(rows, items, 'joao', offline).map(({ acao_disponivel }) => acao_disponivel);
  expect(actions(true)).toEqual(['INICIAR', null, null, 'INICIAR']);
  // With a connection, `seen` is enabled again, while the conflict still disables `refused`.
  expect(actions(false)).toEqual(['INICIAR', 'INICIAR', null, 'INICIAR']);
});
