/*
 * Tests what the phone keeps for creating executions without a connection: forms, their sections
 * and the users who can be chosen. Before each test, a new vault and catalogue are set up with a
 * simulated server that answers from the variables below. A test changes these, calls `refresh`
 * and reads back what was stored. The last test needs none of this, as it passes its data straight
 * to the function that ranks users.
 */
import { AxiosError, type AxiosResponse } from 'axios';
import { beforeEach, expect, test, vi } from 'vitest';
import { type ExecutorChoice, executorChoice, type FormChoice } from '../../../form/records/planningRecords';
import { section } from '../../../form/testForm';
import { parse } from '../../../text/data/schema';
import { createUnlock, identity, openPhone } from '../../localFirst/testWork';
import type { TransactionBody } from '../../vault/authorization/guard';
import type { CreationDeps } from '../creationDeps';
import { withCreationVault } from '../creationVault';
import { CreationCatalogue } from './creationCatalogue';
import { deriveEligibleExecutorsOffline } from './eligibleExecutors';

/**
 * `section` uses the name as id too, so a stored id tells where the structure came from: "now" and
 * "living" from the two server calls, "then" from an older execution.
 */
const sectionsNamed = (nome: string) => [section(nome, [])];
const person = (id: string, nome = id) => parse(executorChoice, { id, nome }) as ExecutorChoice;
const ana = person('ana', 'Ana');

let permissions: string[];
let forms: FormChoice[];
let executors: ExecutorChoice[];
let structure: ReturnType<typeof vi.fn>;
let deps: CreationDeps;
let catalogue: CreationCatalogue;

beforeEach(async () => {
  const { transaction } = await openPhone();
  permissions = ['*'];
  forms = [{ formulario_id: 'visit', nome: 'Visita', geolocalizacao_modo: 'NAO_EXIGE' }];
  executors = [ana];
  structure = vi.fn(async () => sectionsNamed('now'));
  deps = {
    vaultSession: () => ({
      assertCurrent() {},
      // Reads `permissions` at each transaction, so a test can still change them after the
      // catalogue is created.
      transaction: (_access: unknown, work: TransactionBody<unknown>) =>
        transaction((vault) => work(vault, createUnlock(permissions))),
    }),
    isOffline: () => false,
    server: {
      // Functions instead of fixed lists, so that a reassigned `forms` or `executors` counts from
      // the next refresh.
      forms: async () => forms,
      executors: async () => executors,
      structure,
      adminFormStructure: async () => sectionsNamed('living'),
    },
  } as never;
  catalogue = new CreationCatalogue(deps);
});

const refresh = (structureMaxAgeMs = 0) =>
  catalogue.refresh(identity, { includeTargets: false, structureMaxAgeMs });
/**
 * Gives undefined if no structure is stored for the form.
 */
const readStoredSectionId = () =>
  withCreationVault(
    deps,
    identity,
    'local',
    async (vault) => (await vault.readFormStructure('visit'))?.sections[0]?.id,
  );

test('keeps the phone’s list of users if the server returns none, but removes forms that it omits', async () => {
  await refresh();
  forms = [];
  executors = [];
  // The count of 0 executors describes the server's answer, not what is stored: Ana can still be
  // read below.
  expect(await refresh()).toEqual({ forms: 0, structures: 0, executors: 0 });
  expect(await catalogue.readCachedForms(identity)).toEqual([]);
  const question = { formId: 'visit', target: { id: 'shop' }, currentUser: ana };
  expect(await catalogue.readCachedTargetExecutors(identity, question)).toMatchObject([ana]);
  // An empty list for one target and form is a real answer, unlike the empty general list, and
  // hides Ana.
  await catalogue.cacheTargetExecutors(identity, 'shop', 'visit', []);
  expect(await catalogue.readCachedTargetExecutors(identity, question)).toEqual([]);
});

test('keeps the current version of a form on the phone when the worker opens an execution with an older one', async () => {
  const frozen = {
    formulario_id: 'visit',
    formulario_nome: 'Visita',
    geolocalizacao_modo: 'NAO_EXIGE',
    sections: sectionsNamed('then'),
    source: 'runner-online',
  } as const;
  await catalogue.cacheFormStructure(identity, frozen);
  expect(await readStoredSectionId()).toBe('then');
  // The copy from the execution was stored a moment ago, yet its age doesn't spare the request:
  // only a structure from the server counts as recent.
  expect(await refresh(60_000)).toMatchObject({ structures: 1 });
  await catalogue.cacheFormStructure(identity, frozen);
  expect(await readStoredSectionId()).toBe('now');
  // Still 1, although nothing is fetched this time: the count includes structures that were kept.
  expect(await refresh(60_000)).toMatchObject({ structures: 1 });
  expect(structure).toHaveBeenCalledTimes(1);
});

test.each([
  ['FORMULARIOS_VISUALIZAR', 'living'],
  ['EXECUCOES_RESPONDER', undefined],
])('users with the permission %s get the form section $1 from an older server', async (code, expected) => {
  permissions = ['EXECUCOES_CRIAR_INDIVIDUAL', code];
  // The 404 is how a server without this call answers. Only the first permission then leads to
  // `adminFormStructure`; with the other, nothing is stored.
  structure.mockRejectedValue(
    new AxiosError('', '', undefined, null, { status: 404, headers: {}, data: {} } as AxiosResponse),
  );
  await refresh();
  expect(await readStoredSectionId()).toBe(expected);
});

test('for a new execution, first offers the user who is responsible for the target', () => {
  const visibleExecutors = ['caio', 'bia', 'ana'].map((id) => person(id));
  // The second responsible user isn't among the visible ones, so no entry appears for that id.
  const target = { responsavel_usuario_id: 'ana', responsavel_apoio_usuario_id: 'nobody here' };
  const offered = (userId: string) =>
    deriveEligibleExecutorsOffline({ target, currentUser: { id: userId }, visibleExecutors }).map(
      ({ id, destaque }) => [id, destaque],
    );
  // Ana moves from third place to first, and is marked as responsible although she is also the
  // current user. The others keep their given order, with Caio before Bia.
  expect(offered('ana')).toEqual([
    ['ana', 'RESPONSAVEL_PRINCIPAL'],
    ['caio', 'HIERARQUIA'],
    ['bia', 'HIERARQUIA'],
  ]);
  // The current user is offered even when missing from the visible users, in second place.
  expect(offered('new')[1]).toEqual(['new', 'PROPRIO_USUARIO']);
});
