/** Finds the copy of an execution that is to be filled: one created on this phone, one kept on it, or the server's. */
import { normaliseError } from '../../../client/errors';
import type { ExecutionStructure } from '../../../form/records/executionRecords';
import { waitingEvidence } from '../../../offline/evidence/evidenceQueue';
import {
  offlineManualCreationCoordinator as created,
  localFirstRunnerCoordinator as localFirst,
  offlineOutboxCoordinator as phone,
} from '../../../offline/offlineStores';
import { saysExecutionGone } from '../../../offline/refusals';
import {
  loadRunnerStructureWithFallback,
  type RunnerStructureLoader,
} from '../../../offline/runnerReadiness/openFlow';
import { lacksImages, type OfflineAvailability } from '../../../offline/runnerReadiness/unavailableReason';
import { EnrollmentError } from '../../../offline/vault/authorization/enrollment';
import { type OfflineIdentity, offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';
import { codeOf, throwCoded } from '../../../text/data/codedErrors';
import { type OpenedExecution, type RunnerExecution, roadOf } from '../opened/openedExecution';
import { runnerServer } from '../opened/runnerServer';

interface Opening {
  id: string;
  identity: OfflineIdentity | null;
  /** There is no connection, or the phone's copy is wanted. */
  offline: boolean;
  onAvailability: (availability: OfflineAvailability) => void;
  /** Ends the question to the server. */
  signal?: AbortSignal;
}

interface Wish extends Omit<Opening, 'offline'> {
  prefersPhone: boolean;
  /** The send queue asks to see what this phone has preserved. */
  inspectsLocalData: boolean;
  /** The phone's copy was wanted, and the server's is opened. */
  onCopyGone: () => void;
}

export async function openExecution(wanted: Wish): Promise<OpenedExecution> {
  const { prefersPhone, inspectsLocalData, onCopyGone, ...wish } = wanted;
  const open = async (offline: boolean) =>
    (await loadRunnerStructureWithFallback(structureLoader({ ...wish, offline }))) as OpenedExecution;
  // a browser keeps nothing: it can only ask the server, and say that it can't be reached
  if (!wish.identity) return open(false);
  const ended = inspectsLocalData && (await readEnded(wish.identity, wish.id));
  if (ended) return { ...ended, execution: { ...ended.execution, _late_answers: true } };
  if (offlineNetworkUnavailable()) {
    return open(true).catch((failure) => {
      // the line has returned meanwhile
      if (!offlineNetworkUnavailable()) return openExecution(wanted);
      throw failure;
    });
  }
  if (!prefersPhone) return open(false);
  return open(true).catch((failure) => {
    // taken back since the worker's list was read: the server knows what became of it
    if (!isCopyGone(failure) && !lacksImages(failure)) throw failure;
    onCopyGone();
    return open(false);
  });
}

/** As it was when it was last opened here, if it has ended without answers or photos that only this phone has. */
async function readEnded(identity: OfflineIdentity, id: string): Promise<ExecutionStructure | null> {
  const evidence = await waitingEvidence.list().catch(() => []);
  const hasRefusedFiles = evidence.some(({ executionId, refusal }) => executionId === id && refusal?.isOver);
  return phone.readEnded(identity, id, hasRefusedFiles);
}

export function structureLoader({
  id,
  identity,
  offline,
  onAvailability,
  signal,
}: Opening): RunnerStructureLoader {
  return {
    id,
    offline,
    onAvailability,
    getOnline: () =>
      identity
        ? readWithPhone(identity, id, signal).catch((failure) => readSentBack(failure, id, signal))
        : runnerServer.structure(id, signal),
    isNetworkError: (failure) => normaliseError(failure).isNetworkError === true,
    ...(identity && { local: localCopy(identity, id, offline) }),
  };
}

function localCopy(
  identity: OfflineIdentity,
  id: string,
  offline: boolean,
): NonNullable<RunnerStructureLoader['local']> {
  return {
    async read() {
      const own = await readCreated(identity, id);
      if (own) return own;
      const read = offline ? phone.readPreparedRunnerStructureLocally : phone.readRunnerStructure;
      return asStructure(await read(identity, id));
    },
    cache: (structure, preparations) => phone.cacheRunnerStructure(identity, structure, preparations),
    block: () => phone.blockRunnerStructure(identity, id),
    async verify() {
      if (await created.ownsLocalExecution(identity, id)) return;
      await phone.verifyRunnerOfflineReady(identity, id);
    },
    async prepare(questionId, protocol, pendingStart) {
      const grant = (await phone.getActiveGrant(identity)) ?? throwCoded('OFFLINE_AUTHORIZATION_UNAVAILABLE');
      return runnerServer.prepareAnswer(id, questionId, grant, { protocol, pendingStart });
    },
  };
}

async function readCreated(identity: OfflineIdentity, id: string): Promise<ExecutionStructure | null> {
  if (!(await created.ownsLocalExecution(identity, id))) return null;
  return asStructure(await created.readExecutionStructure(identity, id));
}

/** The phone's copies lack what only results show. */
const asStructure = (copy: object) => copy as ExecutionStructure;

/** With a connection the phone's own copy still comes first: what was entered in it exists nowhere else. */
async function readWithPhone(
  identity: OfflineIdentity,
  id: string,
  signal?: AbortSignal,
): Promise<ExecutionStructure & Pick<OpenedExecution, 'askedAt'>> {
  const own = await readCreated(identity, id);
  if (own) return own;
  const kept = (await localFirst.reading.owns(identity, id))
    ? asStructure(await phone.readRunnerStructure(identity, id))
    : null;
  if (kept && (!isUntouchedWithoutImages(kept) || (await holdsMedia(identity, id)))) return kept;

  const sent = kept ? null : await created.resolveExecutionMapping(identity, id).catch(() => null);
  const askedAt = new Date().toISOString();
  const { execution, sections } = await runnerServer.structure(sent?.serverExecutionId ?? id, signal);
  keepForm(identity, { execution, sections });
  if (sent) {
    const { remark, refused } = await created.unsentWork(identity, sent);
    execution.observacao_final ??= remark;
    Object.assign(execution, { _refused_answers: refused } satisfies Partial<RunnerExecution>);
  }
  return { sections, execution: kept ? { ...execution, ...OVER_INCOMPLETE_COPY } : execution, askedAt };
}

/**
 * A phone that the server no longer trusts can't open its vault, and only that knows whether there is a copy with answers
 * that the server lacks. Nothing is opened past it but what was sent back: of that, no such copy counts any more.
 */
async function readSentBack(failure: unknown, id: string, signal?: AbortSignal): Promise<ExecutionStructure> {
  if (!(failure instanceof EnrollmentError && failure.isRefusal)) throw failure;
  const structure = await runnerServer.structure(id, signal).catch(() => null);
  if (structure?.execution.status !== 'CORRECAO_SOLICITADA') throw failure;
  return structure;
}

const OVER_INCOMPLETE_COPY = { _online_over_incomplete_local: true };

/** A photo is work, too. When nobody can tell, there may be one. */
function holdsMedia(identity: OfflineIdentity, id: string): Promise<boolean> {
  return Promise.all([
    localFirst.media.readMediaAttachments(identity, id),
    localFirst.media.readPendingMedia(identity, id),
  ]).then(
    ([items, captures]) => items.length > 0 || captures.items.length > 0,
    () => true,
  );
}

/** The phone holds nothing of the execution, or no longer. */
export const isCopyGone = (failure: unknown) => codeOf(failure) === 'OFFLINE_STRUCTURE_UNAVAILABLE';

/**
 * The form of a copy that has left the phone while it was open, when the server doesn't show the execution to this
 * person any more: deleted, or given to somebody else. Null where that isn't so.
 */
export function withdrawnCopy(open: OpenedExecution | null, failure: unknown): OpenedExecution | null {
  if (!open?.execution._localfirst || !saysExecutionGone(failure)) return null;
  const fate = {
    _localfirst_state: 'CONFLITO',
    _localfirst_error: 'WORK_PACKAGE_ASSIGNMENT_REMOVED',
  } as const;
  return { ...open, execution: { ...open.execution, ...fate } };
}

/**
 * The phone keeps executions that are being filled for the first time. Whether the server has ended this one since, or
 * sent it back: then the phone's copy is not opened any more, and no answer builds on it.
 */
export async function isCopyOutdated(identity: OfflineIdentity, open: OpenedExecution): Promise<boolean> {
  if (roadOf(open.execution) !== 'server') return false;
  const { execution } = await runnerServer.structure(open.execution.id);
  if (['PENDENTE', 'EM_ANDAMENTO'].includes(execution.status)) return false;
  await phone.blockRunnerStructure(identity, execution.id).catch(() => {});
  return execution.status !== open.execution.status;
}

/** So that executions of the same form can be created on this phone without a connection. */
function keepForm(identity: OfflineIdentity, { execution, sections }: ExecutionStructure): void {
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

/** The day's download has brought it without its images, and nobody has begun it. */
function isUntouchedWithoutImages({ execution }: ExecutionStructure): boolean {
  const { _localfirst, _illustrations_ready, _localfirst_state, _localfirst_started, respostas } =
    execution as OpenedExecution['execution'];
  return (
    _localfirst === true &&
    _illustrations_ready === false &&
    _localfirst_state === 'EM_PREENCHIMENTO_LOCAL' &&
    _localfirst_started !== true &&
    respostas.length === 0
  );
}
