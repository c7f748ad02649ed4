/*
 * Runs the phone's copy of the targets against a vault from `openPhone` and a server that answers
 * from the list `registered`. Tests change that list or replace members of `deps` between or
 * during downloads, and then compare what the copy returns or which code it throws. Everything is
 * built anew before each test, so no stored targets or download times carry over. The last test
 * needs neither vault nor server, as it converts a single target.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { openPhone } from '../localFirst/testWork';
import type { VaultSession } from '../vault/authorization/guard';
import { parseOfflineTarget } from './offlineTarget';
import { TargetsCatalogueCopy, type TargetsDeps } from './targetsCatalogue';

let registered: { id: string; nome: string; descricao?: string }[];
let deps: TargetsDeps;
let opened: Awaited<ReturnType<typeof openPhone>>;
let copy: TargetsCatalogueCopy;

/**
 * Ids count down while names count up: three targets are id-3, id-2, id-1 with Loja 0, 1, 2. A
 * copy sorted by id would therefore fail the comparison of names.
 */
const targets = (count: number, descricao = '') =>
  Array.from({ length: count }, (_, index) => ({
    id: `id-${count - index}`,
    nome: `Loja ${index}`,
    descricao,
  }));

beforeEach(async () => {
  opened = await openPhone();
  // 600 descriptions of 1000 characters exceed 600,000 characters, so the copy needs several
  // chunks of at most 250,000.
  registered = targets(600, 'x'.repeat(1000));
  const vaultSession: VaultSession = {
    context: { key: '', serverId: '', usuarioId: '', empresaId: '' },
    isCurrent: () => true,
    assertCurrent() {},
    transaction: (_access, work) => opened.transaction(work),
  };
  // `vaultSession` has to return the same object at each call, as the copy keeps its download
  // state per session object. A new object each time would start a second download for
  // simultaneous callers.
  deps = {
    vaultSession: () => vaultSession,
    permissions: () => ['LOCAIS_VISUALIZAR'],
    isOffline: () => false,
    server: {
      ids: vi.fn(async () => registered.map(({ id }) => ({ id }))),
      // Pages count from 1. With 600 targets and a limit of 250, page 3 holds the last 100.
      page: async (page, limit) => ({
        data: registered.slice((page - 1) * limit, page * limit),
        total: registered.length,
      }),
    },
  };
  copy = new TargetsCatalogueCopy(deps);
});

const namesRead = async () => (await copy.readStoredTargets())?.targets.map(({ nome }) => nome);

// After 3 targets, chunks of the former 600 may remain in the vault, but the new manifest doesn't
// count them. With 0, the first page is empty and its total is 0, so the download ends as
// complete.
test.each([[600], [3], [0]])(
  'a download of %i targets replaces the former 600, and keeps the server’s order',
  async (count) => {
    expect(await copy.readStoredTargets()).toBeNull();
    await copy.syncTargets();
    registered = targets(count);
    const { targets: received } = await copy.syncTargets();
    expect(received).toHaveLength(count);
    expect(await namesRead()).toEqual(registered.map(({ nome }) => nome));
  },
);

// Each function runs before a page is read. Pushing a target each time makes the total 601 on page
// 1 and 602 on page 2. Replacing one before page 3 leaves the total at 600, so only the ids read
// at the end reveal it.
test.each<[string, string, (server: TargetsDeps['server'], page: number) => unknown]>([
  ['a target is created', 'TARGETS_PACKAGE_CHANGED', () => registered.push({ id: 'new', nome: 'Nova' })],
  [
    'one target replaces another',
    'TARGETS_PACKAGE_CHANGED',
    (_, page) => page === 3 && registered.splice(0, 1, { id: 'new', nome: 'Nova' }),
  ],
  [
    'the server lists a target twice',
    'TARGETS_MANIFEST_INVALID',
    (server) => {
      // Replaced after the first list of ids was read, so the duplicate turns up in the second
      // one.
      server.ids = async () => [{ id: 'id-1' }, { id: 'id-1' }];
    },
  ],
  ['pages are missing', 'TARGETS_PACKAGE_INCOMPLETE', (_, page) => page === 3 && { data: [], total: 600 }],
  ['a target has no name', 'TARGETS_INVALID_RECORD', () => ({ data: [{ id: 'id-1' }], total: 600 })],
])('keeps the former copy of all targets if a download is inconsistent: %s', async (_, code, happens) => {
  await copy.syncTargets();
  const before = await namesRead();
  const { page: read } = deps.server;
  deps.server.page = async (page, limit) => {
    const sent = happens(deps.server, page);
    // Only a result with `total` replaces the page. The number from `push`, the array from
    // `splice` and false lead to the normal answer.
    return sent && typeof sent === 'object' && 'total' in sent ? (sent as never) : read(page, limit);
  };
  await expect(copy.syncTargets()).rejects.toThrow(code);
  expect(await namesRead()).toEqual(before);
});

test('downloads all targets every few minutes, and at once if an older app version stored the phone’s copy', async () => {
  await Promise.all([copy.syncTargetsIfDue(), copy.syncTargets()]);
  await copy.syncTargetsIfDue();
  // One download reads the ids twice, before and after the pages. The two simultaneous calls
  // shared one, and the third call wasn't due.
  expect(deps.server.ids).toHaveBeenCalledTimes(2);

  await opened.transaction(async (vault) => {
    // A manifest without `schemaVersion` is read as version 1, which differs from the current one
    // and so overrides the five minutes.
    const { schemaVersion: _, ...manifest } = (await vault.get('targets.v1.manifest')) as Record<
      string,
      unknown
    >;
    await vault.put('targets.v1.manifest', manifest);
  });
  await copy.syncTargetsIfDue();
  expect(deps.server.ids).toHaveBeenCalledTimes(4);
});

test('downloads no targets for users who may only view the targets’ attachments', async () => {
  deps.permissions = () => ['LOCAIS_ANEXOS_VISUALIZAR'];
  await expect(copy.syncTargets()).rejects.toThrow('TARGETS_PERMISSION_DENIED');
});

// The second 'apoio' entry repeats role and user, so the first name stays. Bia has an end date,
// and classification 'b' has no name.
test('stores a target without duplicate classifications and without former responsible users', () => {
  const person = { usuario_id: ' ana ', nome: 'Ana' };
  const target = parseOfflineTarget({
    id: '7',
    nome: ' Loja ',
    cidade: ' ',
    latitude: '-23.5',
    longitude: 181,
    responsaveis: [
      { ...person, papel: 'principal' },
      { ...person, papel: 'APOIO' },
      { ...person, papel: 'apoio', nome: 'Outra' },
      { ...person, papel: 'PRINCIPAL', usuario_id: 'bia', vigente_ate: '2025-01-01' },
    ],
    classificacoes: [{ tipo_local_id: 'a', nome: 'Grande' }, { id: 'a', nome: 'De novo' }, { id: 'b' }],
    classificacao_ids: ['c', 'a'],
  });
  expect(target).toMatchObject({ nome: 'Loja', cidade: null, latitude: -23.5, longitude: null, ativo: true });
  expect(target.responsaveis.map(({ usuario_id, papel, nome }) => [usuario_id, papel, nome])).toEqual([
    ['ana', 'PRINCIPAL', 'Ana'],
    ['ana', 'APOIO', 'Ana'],
  ]);
  expect(target.classificacoes.map(({ id, nome }) => [id, nome])).toEqual([['a', 'Grande']]);
  expect(target.classificacao_ids).toEqual(['a', 'c']);
  // Reading the vault converts targets again, so a second conversion must change nothing.
  expect(parseOfflineTarget(target)).toEqual(target);
});
