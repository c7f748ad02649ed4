/**
 * Test data for executions on a phone: a worker, their phone with an open vault, and executions as the server prepares
 * them.
 */
import { OfflineGrantSigner } from '../../../standins/backend/offlineGrants';
import { scopeNameOf } from '../../../standins/phone/memory/memoryMedia';
import { MemoryPhone } from '../../../standins/phone/memory/memoryPhone';
import type { ExecutionRecord } from '../../form/records/executionRecords';
import type {
  FormQuestion,
  FormSnapshot,
  QuestionTypeCode,
  RawFormSnapshot,
} from '../../form/records/formRecords';
import type { OfflineBinding, PreparationContext } from '../../form/records/uploadRecords';
import type { PreparationBlock, WorkPackageItem } from '../../form/records/workPackageRecords';
import { form, option, question, section } from '../../form/testForm';
import type { UnlockRecord } from '../../native/tovalinOffline';
import { digestCanonicalJson } from '../../text/data/canonicalJson';
import type { TransactionBody, VaultSession } from '../vault/authorization/guard';
import type { OfflineIdentity } from '../vault/offlineAvailability';
import { NativeOfflineStore } from '../vault/transactions/nativeVault';
import { buildPreparationPayloads } from '../workPackage/receivedItems';
import { buildWorkItem } from '../workPackage/workPackageRecords';
import { bindingFromGrant } from './binding';
import type { DownloadedExecution } from './runner/preparation';
import { createLocalFirstStore } from './store/localFirstStore';
import { StoreTransaction } from './store/transaction';
import { getActiveFormStructure } from './values/formSnapshot';

/** Returns a fixed UUID for each number. */
export const uuid = (number: number) => `7e570000-0000-4000-8000-${String(number).padStart(12, '0')}`;

/**
 * Also used by `place` and `buildExecution`, so that grants, bindings and executions name the same
 * user and company. Changing an id here changes it in all three.
 */
export const identity: OfflineIdentity = {
  serverId: 'tovalin-prod',
  usuarioId: uuid(901),
  empresaId: uuid(902),
  canOperateExecutions: true,
};

/**
 * The part of a binding that doesn't depend on the execution. `bindingOf` adds the execution id
 * and the digest of the form.
 */
const place = {
  serverId: identity.serverId,
  issuer: 'https://api.tovalin.example',
  usuarioId: identity.usuarioId,
  empresaId: identity.empresaId,
  deviceId: 'd'.repeat(64),
};

/**
 * Uses the issuer of `place`, which is also the one that `bindingOf` writes into bindings. With
 * two different issuers, a delivery would not fit the phone's grant.
 */
const signer = new OfflineGrantSigner(place.issuer);

/** What the phone returns when it opens the vault, by default for a user with all permissions. */
export function createUnlock(permissions = ['*']): UnlockRecord {
  // The ids stand both in the signed grant and next to it in the unlock record, so both are filled
  // from the same constants. Fewer permissions can be passed to test a worker who may not do
  // everything.
  const { usuarioId, empresaId, deviceId } = place;
  const work = { sub: usuarioId, empresa_id: empresaId, device_id: deviceId, permissions };
  const grant = signer.issueGrant(work, Date.now());
  return { usuarioId, empresaId, permissions, grant, expiresAt: Number.MAX_SAFE_INTEGER };
}

/** With `phone.killAndReopen()` as first argument, the app starts again on the same phone. */
export async function openPhone(phone = new MemoryPhone(), unlock = createUnlock(), owner = identity) {
  // Has to come before the unlocking below, which is meant for an owner whom this phone already
  // knows. The scope depends on the owner, so another `owner` gets an entry of their own.
  phone.grants.add(scopeNameOf(owner));
  const vault = new NativeOfflineStore(phone);
  await vault.unlockPreviouslyAuthorized(owner);
  // Work receives the `unlock` given to `openPhone`, not one read from the vault. A test can
  // therefore open the phone with changed permissions or another expiry and see how the code
  // reacts.
  const transaction = <Result>(work: TransactionBody<Result>) =>
    vault.transaction(owner, (entries) => work(entries, unlock));
  /** Gives a test direct access to the records of an execution, to read or damage them. */
  const records = <Result>(executionId: string, work: (tx: StoreTransaction) => Promise<Result>) =>
    transaction(async (entries) =>
      work(
        await StoreTransaction.createForBinding(
          entries,
          unlock,
          bindingFromGrant(owner, unlock, executionId),
        ),
      ),
    );
  /** For code that opens its own transactions. */
  const vaultSession = {
    // This session never ends: `isCurrent` stays true and `assertCurrent` doesn't throw. Tests of
    // a session that is closed midway need their own object.
    isCurrent: () => true,
    assertCurrent() {},
    // The first argument is ignored, so work runs for the `owner` of this phone, whichever
    // identity the caller passes.
    transaction: (_, work) => transaction(work),
  } as VaultSession;
  // Built on the same `transaction` as `records`, so a test can save through the store and then
  // inspect or damage the same entries.
  const store = createLocalFirstStore({ identity: owner, transaction });
  return { phone, transaction, vaultSession, records, store };
}

/**
 * The type doubles as the title. `overrides` come last and can replace either.
 */
const createQuestion = (number: number, type: QuestionTypeCode, overrides: Partial<FormQuestion> = {}) =>
  question(uuid(number), { tipo_pergunta_codigo: type, titulo: type, ...overrides });

const options = (...numbers: number[]) => numbers.map((number) => option(uuid(number)));

/** One question of each type. Only the short text is required; the yes or no question also accepts photos. */
export const sampleQuestions = {
  text: createQuestion(1, 'TEXTO_CURTO', { obrigatoria: true, permite_observacao: true }),
  longText: createQuestion(2, 'TEXTO_LONGO'),
  number: createQuestion(3, 'NUMERO'),
  rating: createQuestion(4, 'NOTA', {
    nota_modo_entrada: 'NUMERICO',
    nota_maxima: 10,
    nota_casas_decimais: 2,
  }),
  yesNo: createQuestion(5, 'SIM_NAO', { exige_foto: true, minimo_fotos: 0, maximo_fotos: 2 }),
  list: createQuestion(6, 'LISTA_SUSPENSA', { options: options(61, 62) }),
  choice: createQuestion(7, 'ESCOLHA_UNICA', { options: options(71, 72) }),
  several: createQuestion(8, 'MULTIPLA_ESCOLHA', { options: options(81, 82, 83) }),
  date: createQuestion(9, 'DATA'),
  time: createQuestion(10, 'HORA'),
  photo: createQuestion(11, 'FOTO', { permite_observacao: true, minimo_fotos: 0, maximo_fotos: 3 }),
  signature: createQuestion(12, 'ASSINATURA'),
  file: createQuestion(13, 'ARQUIVO', { maximo_arquivos: 2, tipos_permitidos: ['PDF'] }),
};

/**
 * Puts the questions into a single section and gives the form a fixed UUID as id. Forms built here
 * share that id and differ by their questions, and so by their digest.
 */
export function formOf(...questions: FormQuestion[]): FormSnapshot {
  const { formulario, ...snapshot } = form(section(uuid(800), questions));
  return { ...snapshot, formulario: { ...formulario, id: uuid(801) } };
}

export const completeForm = formOf(...Object.values(sampleQuestions));

/** Two questions without media: enough for most tests. */
export const shortForm = formOf(sampleQuestions.text, sampleQuestions.number);

/**
 * Must be given the same snapshot as the delivery, since the digest is computed from its content.
 * A test that delivers `shortForm` has to call `bindingOf(id, shortForm)`; the default would yield
 * the digest of `completeForm`.
 */
export async function bindingOf(
  executionId: string,
  snapshot: RawFormSnapshot = completeForm,
): Promise<OfflineBinding> {
  return { ...place, executionId, snapshotDigest: await digestCanonicalJson(snapshot) };
}

/**
 * What a test may change in a delivery. Omitted members get the defaults of `buildDelivery`:
 * execution `uuid(100)`, the complete form and epoch 1.
 */
interface Delivery {
  id?: string;
  snapshot?: FormSnapshot;
  execution?: Partial<ExecutionRecord>;
  preparation?: Partial<PreparationBlock>;
  epoch?: number;
}

/**
 * Narrows the type so that tests can read the preparation context without first checking that it
 * is there.
 */
export interface TestDelivery extends DownloadedExecution {
  preparation: PreparationBlock & { preparation_context: PreparationContext };
}

/** An execution that can be filled on the phone, as in a page of the work package. */
export async function buildDelivery(delivery: Delivery = {}): Promise<TestDelivery> {
  const { id = uuid(100), snapshot = completeForm, epoch = 1 } = delivery;
  const binding = await bindingOf(id, snapshot);
  // Built before the preparation, because the assignment digest below is computed from its final
  // values. A test that passes another `usuario_id` or `equipe_id` thus also gets another
  // assignment digest.
  const execution = buildExecution(id, snapshot, delivery.execution);
  const { formulario_id, alvo_id, usuario_id, equipe_id } = execution;
  const preparation_context: PreparationContext = {
    kind: 'tovalin.mobile.preparation',
    version: 1,
    epoch,
    snapshot_digest: binding.snapshotDigest,
    assignment_digest: await digestCanonicalJson({ formulario_id, alvo_id, usuario_id, equipe_id }),
  };
  // The changes are spread last and nothing is computed again afterwards. Replacing
  // `snapshot_digest` here leaves the old digest in `preparation_context`, which lets a test build
  // a preparation that contradicts itself.
  const preparation = {
    contract: 1,
    execution_id: id,
    snapshot_digest: binding.snapshotDigest,
    question_ids: getActiveFormStructure(snapshot).questions.map((each) => each.id),
    base_revision: 'b'.repeat(64),
    receipt_budget: { estimator_version: 1, limit_bytes: 131_072, upper_bound_bytes: 131_072 },
    preparation_context,
    ...delivery.preparation,
  };
  // The status is repeated from the execution in two places, so a changed status stays consistent
  // within the item.
  const item = {
    id,
    version: 'f'.repeat(64),
    status: execution.status,
    operational: { state: 'READY', preparation },
    routine: { id, status: execution.status },
  } as WorkPackageItem;
  // Questions and work item are derived from `item`, which already contains the changed
  // preparation. The binding still has the digest of the real snapshot, even if a test replaced
  // the one in the preparation.
  return {
    structure: { execution, sections: snapshot.secoes },
    preparation,
    questions: buildPreparationPayloads(item, snapshot, binding),
    workItem: buildWorkItem(item, binding),
  };
}

/**
 * By default a pending execution without answers, assigned to the test user and no team. `changes`
 * may be missing, as spreading `undefined` adds nothing.
 */
function buildExecution(id: string, snapshot: FormSnapshot, changes?: Partial<ExecutionRecord>) {
  const execution = {
    id,
    empresa_id: identity.empresaId,
    usuario_id: identity.usuarioId,
    equipe_id: null,
    alvo_id: uuid(802),
    formulario_id: snapshot.formulario.id,
    formulario_snapshot: snapshot,
    snapshot_criado_em: '2026-03-02T08:00:00.000Z',
    status: 'PENDENTE',
    iniciado_em: null,
    processo_id: null,
    processo_revisao_id: null,
    processo_etapa_id: null,
    respostas: [],
    ...changes,
  };
  // The detour through `Partial` is for members that aren't listed above. Code that reads one of
  // them gets `undefined`, so add it here when a test needs it.
  return execution as Partial<ExecutionRecord> as ExecutionRecord;
}
