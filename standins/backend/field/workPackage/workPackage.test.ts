/*
 * Runs downloads of a worker's open executions against the sample backend and compares the pages
 * with what the server holds. A test starts its own worker, may alter the Portal's data in place,
 * and then downloads again, so that the server's answer to the change can be seen. The cases cover
 * checksums and paging, repeated downloads with known versions, a list that changes between two
 * pages, drafts sent in between, and the reasons why an execution can be viewed but not filled
 * offline. Changes must be made after the start of the worker whose data they touch.
 */
import { expect, it } from 'vitest';
import type { FormSnapshot } from '../../../../src/form/records/formRecords';
import type { Execution } from '../../data/executions';
import { changeFrozenForm } from '../../testing/frozenForm';
import { digestOf } from '../digest';
import { getQuestionByTitle, TestWorker } from '../testWorker';
import type { SentPage } from './pages';

const SHORT = 'Anotação de visita';

/**
 * The manifest has entries on the first page only, as later pages are requested with a cursor. The
 * result has the shape of `known`, so it can be sent back as the phone's present stock.
 */
const versionsOf = ([first]: SentPage[]) =>
  (first?.manifest.entries ?? []).map(({ id, version }) => ({ id, version }));

/**
 * Returns the server's live data, not a copy: what a test changes here is what the next request
 * reads.
 */
const portalOf = ({ server, session }: TestWorker) => {
  const portal = server.backend.data.portals.get(session.user.empresa_id);
  if (!portal) throw new Error('The worker belongs to a Portal.');
  return portal;
};

it('a phone’s download contains each open execution exactly once, with correct checksums', async () => {
  const worker = await TestWorker.start();
  const pages = await worker.download();
  const [first, ...others] = pages;
  // With a single page, the comparison of list hashes below would prove nothing about paging.
  expect(others.length).toBeGreaterThan(0);
  const items = pages.flatMap((page) => page.items);
  // Comparing whole arrays also catches duplicates and a wrong order, which a comparison of sets
  // would miss.
  expect(items.map(({ id, version }) => ({ id, version }))).toEqual(versionsOf(pages));
  // `page_hash` and `metrics` are added after the digest is computed, so they must be taken off
  // before it is computed again. The same goes for the `hash` of an item.
  for (const { page_hash, metrics, ...page } of pages) {
    expect(page_hash).toBe(digestOf(page));
    expect(page.manifest.hash).toBe(first?.manifest.hash);
    expect(Object.keys(page.snapshots).sort()).toEqual(
      [...new Set(page.items.map(({ snapshot_ref }) => snapshot_ref))].sort(),
    );
    for (const [ref, form] of Object.entries(page.snapshots)) {
      expect(ref).toBe(digestOf(form));
      expect(page.structures[ref]).toEqual(form.secoes);
    }
    for (const { hash, ...item } of page.items) expect(hash).toBe(digestOf(item));
  }
  const states = new Set(items.map(({ status, operational }) => `${status} ${operational.state}`));
  expect([...states].sort()).toEqual([
    'CORRECAO_SOLICITADA RECEIVED_ONLY',
    'EM_ANDAMENTO RECEIVED_ONLY',
    'PENDENTE READY',
    'PENDENTE RECEIVED_ONLY',
  ]);
});

it('a repeated download contains only the executions that changed since, and the ids of removed ones', async () => {
  const worker = await TestWorker.start();
  const known = versionsOf(await worker.download());
  const unchanged = await worker.download(known);
  // A download without changes still consists of one page, whose manifest tells the phone that
  // nothing is new.
  expect(unchanged.map(({ items }) => items)).toEqual([[]]);

  const [gone, doubted, ...rest] = known;
  if (!gone || !doubted) throw new Error('The sample worker has work.');
  portalOf(worker).execucoes.delete(gone.id);
  // The deleted execution stays in the list that the phone reports, which is how the server finds
  // it as removed. The second one gets a version that no longer matches, so it must be sent again.
  const asked = [gone, { ...doubted, version: `x${doubted.version.slice(1)}` }, ...rest];
  // The same request gets the same answer twice, as the server doesn't remember what it has
  // already sent.
  for (let round = 0; round < 2; round++) {
    const [page] = await worker.download(asked);
    expect(page?.manifest).toMatchObject({ removed: [gone.id], changed_total: 1 });
    expect(page?.items.map(({ id }) => id)).toEqual([doubted.id]);
  }
});

it('tells the phone to restart its download if an execution changes between two pages of it', async () => {
  const worker = await TestWorker.start();
  const { data: first } = await worker.page();
  const execution = portalOf(worker).execucoes.get(first.items[0]?.id ?? '');
  if (!execution) throw new Error('The page has items.');
  // The status is part of the hashed list, so the hash in the cursor no longer matches.
  execution.record.status = 'CANCELADA';
  expect(await worker.page([], first.next ?? '')).toMatchObject({
    status: 409,
    code: 'WORK_PACKAGE_CHANGED_RESTART',
  });
});

it('the phone needn’t download an execution again after it has sent more answers to the server', async () => {
  const worker = await TestWorker.start();
  const work = await worker.ready(SHORT);
  const find = async () =>
    (await worker.download()).flatMap(({ items }) => items).find(({ id }) => id === work.item.id);
  const question = getQuestionByTitle(work.form, 'Assunto principal').id;
  const fill = (valor_texto: string) => ({ answers: [{ pergunta_id: question, valor_texto }] });

  const { data: receipt } = await worker.send(worker.draft(work, fill('Escala')));
  const started = await find();
  // The first draft starts the execution, so it is no longer ready for an offline start, but it
  // still refers to the same form.
  expect(started).toMatchObject({
    status: 'EM_ANDAMENTO',
    operational: { state: 'RECEIVED_ONLY' },
    snapshot_ref: work.item.snapshot_ref,
  });
  await worker.send(worker.draft(work, { ...fill('Reposição'), observacao_final: 'Voltar' }, receipt));
  // The whole item is compared, including its version: if new answers or the final remark changed
  // that, the phone would download the execution again.
  expect(await find()).toEqual(started);
});

type Change = (execution: Execution, worker: TestWorker) => void;

/** Changes the form of one execution only. */
const withForm =
  (change: (form: FormSnapshot) => void): Change =>
  ({ record }) =>
    changeFrozenForm(record, change);

it.each<[string, string, Change]>([
  [
    'belongs to a process',
    'WORK_PACKAGE_OPERATION_NOT_AUTHORIZED',
    ({ record }) => {
      // Any id will do, as only null means that there is no process.
      record.processo_id = record.id;
    },
  ],
  [
    'may not be finished by the worker',
    'WORK_PACKAGE_OPERATION_NOT_AUTHORIZED',
    (_, worker) => {
      // The permission is taken from all profiles, so the test needn't know which one the worker
      // has.
      for (const profile of portalOf(worker).perfis.values()) {
        profile.permissoes = profile.permissoes.filter((code) => code !== 'EXECUCOES_FINALIZAR');
      }
    },
  ],
  [
    'asks for a date when it is finished',
    'LOCALFIRST_AUTOMATION_UNSUPPORTED',
    ({ record }, worker) => {
      const form = portalOf(worker).formularios.get(record.formulario_id);
      const action = { id: record.id, tipo: 'CRIAR_EXECUCAO', ativa: true } as const;
      const acoes = [{ ...action, programacao_modo: 'DEFINIR_FINALIZACAO' as const }];
      // The automation and its action must both be active, or no date would be asked for.
      if (form) form.automacao = { id: record.id, ativa: true, acoes };
    },
  ],
  [
    'has a question of an unknown type',
    'OFFLINE_QUESTION_UNSUPPORTED',
    withForm((form) => Object.assign(form.secoes[0]?.questions[0] ?? {}, { tipo_pergunta_codigo: 'MAPA' })),
  ],
  [
    'has a form that is too large for a page of the download',
    'LOCALFIRST_GEO_OR_BUDGET_UNSUPPORTED',
    withForm((form) => Object.assign(form.secoes[0] ?? {}, { descricao: 'x'.repeat(280_000) })),
  ],
])('an execution can be viewed, but not filled, without a connection if it %s', async (_, code, change) => {
  const worker = await TestWorker.start();
  const { item } = await worker.ready(SHORT);
  const execution = portalOf(worker).execucoes.get(item.id);
  if (execution) change(execution, worker);
  const items = (await worker.download()).flatMap((page) => page.items);
  expect(items.find(({ id }) => id === item.id)?.operational).toMatchObject({ state: 'RECEIVED_ONLY', code });
});

it('the download still contains all executions if the form of one is too large for a page of it', async () => {
  const worker = await TestWorker.start();
  const { item } = await worker.ready(SHORT);
  const execution = portalOf(worker).execucoes.get(item.id);
  // "ã" takes two bytes in UTF-8, so the description alone has 800,000 bytes, more than the
  // 750,000 of a page, although it has only 400,000 characters.
  const change = withForm((form) => Object.assign(form.secoes[0] ?? {}, { descricao: 'ã'.repeat(400_000) }));
  if (execution) change(execution, worker);
  const pages = await worker.download();
  // An item without a `snapshot_ref` is sent without its form, so even this execution can have a
  // place on a page.
  expect(pages.flatMap((page) => page.items)).toHaveLength(pages[0]?.manifest.total ?? 0);
  expect(Math.max(...pages.map((page) => Buffer.byteLength(JSON.stringify(page))))).toBeLessThan(750_000);
});
