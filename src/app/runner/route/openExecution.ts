/**
 * Chooses which copy of an execution opens for filling: one created on this phone, one downloaded to it, or the
 * server's.
 */
import type { QueryFunctionContext } from '@tanstack/react-query';
import { START2_ENABLED } from '../../../boot/buildSettings';
import { CORRECTION_NEEDS_CONNECTION } from '../../../form/failureCodes';
import type { ExecutionStructure } from '../../../form/records/executionRecords';
import { waitingEvidence } from '../../../offline/evidence/evidenceQueue';
import {
  offlineManualCreationCoordinator as created,
  localFirstRunnerCoordinator as localFirst,
  mobileWorkPackageCoordinator,
  offlineStarts,
  offlineOutboxCoordinator as phone,
} from '../../../offline/offlineStores';
import { applyDeferredVaultUpdates, applyVaultUpdates } from '../../../offline/outbox/deferredVaultUpdates';
import { isExecutionNotFoundError } from '../../../offline/refusals';
import {
  openExecutionFromPhone,
  openExecutionFromServer,
  type RunnerStructureLoader,
} from '../../../offline/runnerReadiness/openFlow';
import {
  isMissingImagesError,
  type OfflineAvailability,
} from '../../../offline/runnerReadiness/unavailableReason';
import { EnrollmentError } from '../../../offline/vault/authorization/offlineGrantManager';
import { type OfflineIdentity, offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';
import { CodedError, errorCodeOf, throwCoded } from '../../../text/data/codedErrors';
import { fetchOrReadPhoneCopy, isMissingResponseError } from '../../core/connection/phoneCopy';
import { executionQueryKeys } from '../../core/executions/executionQueries';
import { type OpenedExecution, type RunnerExecution, saveStrategyOf } from '../opened/openedExecution';
import { runnerServer } from '../opened/runnerServer';
import type { PhonePreparation } from './phonePreparation';

interface OpenOptions {
  id: string;
  identity: OfflineIdentity | null;
  prefersPhone: boolean;
  /** Whether the execution was opened from the send queue, to inspect the data on this phone. */
  inspectsLocalData: boolean;
  /** Called when the server's version opens, even if the phone's copy was preferred. */
  onServerOpened: () => void;
  preparation: PhonePreparation;
  onAvailability: (availability: OfflineAvailability) => void;
  signal?: AbortSignal;
  /** The query whose data the screen shows. */
  query: Pick<QueryFunctionContext, 'client' | 'queryKey'>;
}

type PhoneOpenOptions = OpenOptions & { identity: OfflineIdentity };

export async function openExecution(options: OpenOptions): Promise<OpenedExecution> {
  const { id, identity, prefersPhone, inspectsLocalData, signal, query } = options;
  // a browser stores no executions, so they always come from the server
  if (!identity) return runnerServer.structure(id, signal);
  const wanted = { ...options, identity };
  const ended = inspectsLocalData && (await readEndedExecution(identity, id));
  if (ended) return { ...ended, execution: { ...ended.execution, _late_answers: true } };
  const open = query.client.getQueryData<OpenedExecution>(query.queryKey);
  if (open && saveStrategyOf(open.execution) === 'server') return refreshOpenExecution(wanted, open);

  if (offlineNetworkUnavailable()) {
    return openPhoneCopyUnlessSentBack(wanted, true).catch((failure) => {
      // tries again if the connection has returned meanwhile
      if (!offlineNetworkUnavailable()) return openExecution(options);
      throw failure;
    });
  }
  if (!prefersPhone) return openExecutionOnline(wanted);
  return openPhoneCopyUnlessSentBack(wanted, true).catch((failure) => {
    // if the execution isn't on the phone or lacks images there, the server's version opens instead
    if (!isExecutionMissingOnPhone(failure) && !isMissingImagesError(failure)) throw failure;
    return openExecutionOnline(wanted);
  });
}

/**
 * Reloads an open execution of the `server` strategy, and updates the phone's copy. The strategy stays until the form
 * is reopened, even if the phone has downloaded the execution since.
 */
async function refreshOpenExecution(
  wanted: PhoneOpenOptions,
  open: OpenedExecution,
): Promise<OpenedExecution> {
  if (offlineNetworkUnavailable()) return open;
  const { _online_over_incomplete_local } = open.execution;
  const read = await fetchExecutionFromServer(wanted, { _online_over_incomplete_local });
  void wanted.query.client.invalidateQueries({ queryKey: executionQueryKeys.media(wanted.id) });
  return read;
}

/**
 * Opens an execution while there is a connection. The phone's copy still comes first, as its answers may exist nowhere
 * else.
 */
async function openExecutionOnline(wanted: PhoneOpenOptions): Promise<OpenedExecution> {
  const { id, identity, query, signal } = wanted;
  let own: OpenedExecution | null;
  try {
    own = await readExecutionStoredOnPhone(identity, id);
  } catch (failure) {
    return isMissingResponseError(failure)
      ? openPhoneCopyUnlessSentBack(wanted, false)
      : fetchExecutionSentBackForCorrection(failure, id, signal);
  }
  if (own && !lacksImagesAndAnswers(own)) return own;
  if (own && (await hasMediaOnPhone(identity, id))) return own;
  const shown = () => query.client.getQueryData<OpenedExecution>(query.queryKey);
  const before = shown();
  async function ask(): Promise<OpenedExecution> {
    const [asked] = await Promise.allSettled([
      fetchExecutionFromServer(wanted, { _online_over_incomplete_local: own !== null }),
    ]);
    // if a work package has downloaded the execution while the server didn't respond, that copy stays open, as it has
    // all newer answers
    const open = shown();
    if (open && open !== before && saveStrategyOf(open.execution) !== 'server') return open;
    return asked.status === 'fulfilled' ? asked.value : Promise.reject(asked.reason);
  }
  return fetchOrReadPhoneCopy(query, ask, () => openPhoneCopyUnlessSentBack(wanted, false));
}

async function readExecutionStoredOnPhone(
  identity: OfflineIdentity,
  id: string,
): Promise<OpenedExecution | null> {
  const own = await readExecutionCreatedOnPhone(identity, id);
  if (own) return own;
  return (await localFirst.reading.owns(identity, id))
    ? castToExecutionStructure(await phone.readRunnerStructure(identity, id))
    : null;
}

async function fetchExecutionFromServer(
  wanted: PhoneOpenOptions,
  marks: Pick<RunnerExecution, '_online_over_incomplete_local'>,
): Promise<OpenedExecution> {
  const { id, identity, signal } = wanted;
  const askedAt = new Date().toISOString();
  const getOnline = async () => {
    const sent = await created.resolveExecutionMapping(identity, id).catch(() => null);
    const { execution, sections } = await runnerServer.structure(sent?.serverExecutionId ?? id, signal);
    storeFormOnPhone(identity, { execution, sections });
    if (sent) {
      const { remark, refused } = await created.readUnsentWork(identity, sent);
      execution.observacao_final ??= remark;
      Object.assign(execution, { _refused_answers: refused } satisfies Partial<RunnerExecution>);
    }
    return START2_ENABLED && offlineStarts
      ? offlineStarts.reconcileStart2Structure(identity, { execution, sections })
      : { execution, sections };
  };
  const { execution, sections } = await openExecutionFromServer({
    ...createLoaderFromPhoneStorage(wanted, false),
    getOnline,
  });
  // an execution that has ended or needs a correction must no longer open from the phone's copy; not awaited, as the
  // vault may ask for the screen lock
  if (!['PENDENTE', 'EM_ANDAMENTO'].includes(execution.status)) {
    phone.blockRunnerStructure(identity, id).catch(() => {});
  }
  wanted.onServerOpened();
  return { sections, execution: { ...execution, ...marks }, askedAt };
}

export const isShownUntilServerResponds = ({ execution, askedAt }: OpenedExecution) =>
  saveStrategyOf(execution) === 'server' && !askedAt && !execution._late_answers;

/** Reads the last known state of an execution that has ended while some answers or photos were only on this phone. */
async function readEndedExecution(identity: OfflineIdentity, id: string): Promise<ExecutionStructure | null> {
  const evidence = await waitingEvidence.list().catch(() => []);
  const hasRefusedFiles = evidence.some(({ executionId, refusal }) => executionId === id && refusal?.isOver);
  return phone.readEndedExecution(identity, id, hasRefusedFiles);
}

/**
 * Opens the phone's copy, except for corrections of executions whose answers are sent one by one: the copy is from before
 * the review, and the server would refuse what is typed in it.
 */
async function openPhoneCopyUnlessSentBack(
  wanted: PhoneOpenOptions,
  offline: boolean,
): Promise<OpenedExecution> {
  let copy: OpenedExecution;
  try {
    copy = await openExecutionFromPhone(createLoaderFromPhoneStorage(wanted, offline));
  } catch (failure) {
    // the copy is blocked once the phone has shown the correction
    if (isExecutionMissingOnPhone(failure)) await assertNotSentBack(wanted);
    throw failure;
  }
  if (saveStrategyOf(copy.execution) === 'server') await assertNotSentBack(wanted);
  return copy;
}

/** Throws if a list or result on the phone shows that a reviewer has requested a correction. */
async function assertNotSentBack({ id, identity, query }: PhoneOpenOptions): Promise<void> {
  const result = query.client.getQueryData<ExecutionStructure>(executionQueryKeys.report(id));
  const listed = await mobileWorkPackageCoordinator.store.readItem(identity, id).catch(() => null);
  const isSentBack = [result?.execution, listed].some((known) => known?.status === 'CORRECAO_SOLICITADA');
  if (isSentBack) throw new CodedError('OFFLINE_STRUCTURE_UNAVAILABLE', CORRECTION_NEEDS_CONNECTION);
}

/**
 * Returns functions that read, prepare and check the phone's copy of an execution. `offline` is also true if that copy
 * is preferred to the server's version.
 */
function createLoaderFromPhoneStorage(
  { id, identity, preparation, onAvailability }: PhoneOpenOptions,
  offline: boolean,
) {
  /** The offline grant, read once for all questions, as each transaction may ask for the phone's screen lock. */
  let grant: Promise<string | null> | undefined;
  const local: NonNullable<RunnerStructureLoader['local']> = {
    async read() {
      const own = await readExecutionCreatedOnPhone(identity, id);
      if (own) return own;
      // adds newer answers that were stored outside the vault; if that fails, the execution can still be filled
      await applyDeferredVaultUpdates(identity).catch(() => {});
      const read = offline ? phone.readPreparedRunnerStructureLocally : phone.readRunnerStructure;
      return castToExecutionStructure(await read(identity, id));
    },
    mayBegin: preparation.waitForEarlierPreparation,
    async holds(structure) {
      // sends waiting answers first: the phone's copy takes over the server's answers, which would otherwise lack them
      await phone.sync(identity, { onlyNews: true }).catch(() => {});
      if (await phone.hasCurrentExecutionCopy(identity, structure)) {
        preparation.answersMissingOnPhone.clear();
        return true;
      }
      // stores these answers at once, as the connection may be lost before the whole copy is prepared
      const news = { execution: id, answers: structure.execution.respostas };
      await applyVaultUpdates(identity, [news]).catch(() => {});
      return false;
    },
    async cache(structure, preparations, askedAt) {
      await phone.cacheRunnerStructure(identity, structure, preparations, askedAt);
      preparation.answersMissingOnPhone.clear();
    },
    block: () => phone.blockRunnerStructure(identity, id),
    async verify() {
      if (await created.ownsLocalExecution(identity, id)) return;
      await phone.verifyRunnerOfflineReady(identity, id);
    },
    async prepare(questionId, protocol, pendingStart) {
      grant ??= phone.getActiveGrant(identity);
      const known = (await grant) ?? throwCoded('OFFLINE_AUTHORIZATION_UNAVAILABLE');
      return preparation.limitRequests(() =>
        runnerServer.prepareAnswer(id, questionId, known, { protocol, pendingStart }),
      );
    },
  };
  return { id, onAvailability, local };
}

async function readExecutionCreatedOnPhone(
  identity: OfflineIdentity,
  id: string,
): Promise<ExecutionStructure | null> {
  if (!(await created.ownsLocalExecution(identity, id))) return null;
  return castToExecutionStructure(await created.readExecutionStructure(identity, id));
}

/** Only casts the type, as the phone's copies just lack fields that the runner doesn't need. */
const castToExecutionStructure = (copy: object) => copy as ExecutionStructure;

/**
 * Opens an execution without the vault if the server no longer trusts this phone. Only allowed for a requested
 * correction, as the vault may have newer answers to other executions.
 */
async function fetchExecutionSentBackForCorrection(
  failure: unknown,
  id: string,
  signal?: AbortSignal,
): Promise<OpenedExecution> {
  if (!(failure instanceof EnrollmentError && failure.isRefusal)) throw failure;
  const askedAt = new Date().toISOString();
  const structure = await runnerServer.structure(id, signal).catch(() => null);
  if (structure?.execution.status !== 'CORRECAO_SOLICITADA') throw failure;
  return { ...structure, askedAt };
}

/** Whether the phone has photos of the execution; true if that can't be read, as there may be some. */
function hasMediaOnPhone(identity: OfflineIdentity, id: string): Promise<boolean> {
  return Promise.all([
    localFirst.media.readMediaAttachments(identity, id),
    localFirst.media.readPendingMedia(identity, id),
  ]).then(
    ([items, captures]) => items.length > 0 || captures.items.length > 0,
    () => true,
  );
}

export const isExecutionDownloaded = (identity: OfflineIdentity, id: string): Promise<boolean> =>
  localFirst.reading.owns(identity, id).catch(() => false);

export const isExecutionMissingOnPhone = (failure: unknown) =>
  errorCodeOf(failure) === 'OFFLINE_STRUCTURE_UNAVAILABLE';

/**
 * Marks the open form as withdrawn if the phone's copy is gone because the execution was deleted or reassigned.
 * Otherwise returns null.
 */
export function markExecutionAsWithdrawn(
  open: OpenedExecution | undefined,
  failure: unknown,
): OpenedExecution | null {
  if (!open?.execution._localfirst || !isExecutionNotFoundError(failure)) return null;
  const fate = {
    _localfirst_state: 'CONFLITO',
    _localfirst_error: 'WORK_PACKAGE_ASSIGNMENT_REMOVED',
  } as const;
  return { ...open, execution: { ...open.execution, ...fate } };
}

/** Stores the form, so that executions of it can be created on this phone without a connection. */
function storeFormOnPhone(identity: OfflineIdentity, { execution, sections }: ExecutionStructure): void {
  const { formulario_id, formulario_nome, geolocalizacao_modo_efetivo } = execution;
  if (!formulario_id || sections.length === 0) return;
  void created.cacheFormStructure(identity, {
    formulario_id,
    formulario_nome,
    geolocalizacao_modo: geolocalizacao_modo_efetivo,
    sections,
    source: 'runner-online',
  });
}

function lacksImagesAndAnswers({ execution }: OpenedExecution): boolean {
  const { _localfirst, _illustrations_ready, _localfirst_state, _localfirst_started, respostas } = execution;
  return (
    _localfirst === true &&
    _illustrations_ready === false &&
    _localfirst_state === 'EM_PREENCHIMENTO_LOCAL' &&
    _localfirst_started !== true &&
    respostas.length === 0
  );
}
