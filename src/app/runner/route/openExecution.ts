/** Finds the copy of an execution that is to be filled: one created on this phone, one kept on it, or the server's. */
import type { QueryFunctionContext } from '@tanstack/react-query';
import type { ExecutionStructure } from '../../../form/records/executionRecords';
import { waitingEvidence } from '../../../offline/evidence/evidenceQueue';
import {
  offlineManualCreationCoordinator as created,
  localFirstRunnerCoordinator as localFirst,
  offlineOutboxCoordinator as phone,
} from '../../../offline/offlineStores';
import { takeInNews, tellPhone } from '../../../offline/outbox/lateNews';
import { isExecutionGone } from '../../../offline/refusals';
import {
  openLocalCopy,
  openOnServer,
  type RunnerStructureLoader,
} from '../../../offline/runnerReadiness/openFlow';
import { lacksImages, type OfflineAvailability } from '../../../offline/runnerReadiness/unavailableReason';
import { EnrollmentError } from '../../../offline/vault/authorization/enrollment';
import { type OfflineIdentity, offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';
import { errorCodeOf, throwCoded } from '../../../text/data/codedErrors';
import { hasNoResponse, responseOrCopy } from '../../core/connection/phoneCopy';
import { executionQueryKeys } from '../../core/executions/executionQueries';
import { type OpenedExecution, type RunnerExecution, saveStrategyOf } from '../opened/openedExecution';
import { runnerServer } from '../opened/runnerServer';
import type { PhonePreparation } from './phonePreparation';

interface Wish {
  id: string;
  identity: OfflineIdentity | null;
  prefersPhone: boolean;
  /** The send queue asks to see what this phone has preserved. */
  inspectsLocalData: boolean;
  /** The phone's copy was wanted, and the server's is opened. */
  onServerOpened: () => void;
  preparation: PhonePreparation;
  onAvailability: (availability: OfflineAvailability) => void;
  /** Ends the question to the server. */
  signal?: AbortSignal;
  /** Where the screen finds it. */
  query: Pick<QueryFunctionContext, 'client' | 'queryKey'>;
}

type PhoneWish = Wish & { identity: OfflineIdentity };

export async function openExecution(wish: Wish): Promise<OpenedExecution> {
  const { id, identity, prefersPhone, inspectsLocalData, signal, query } = wish;
  // a browser keeps nothing: it can only ask the server, and say that it can't be reached
  if (!identity) return runnerServer.structure(id, signal);
  const wanted = { ...wish, identity };
  const ended = inspectsLocalData && (await readEnded(identity, id));
  if (ended) return { ...ended, execution: { ...ended.execution, _late_answers: true } };
  const open = query.client.getQueryData<OpenedExecution>(query.queryKey);
  if (open && saveStrategyOf(open.execution) === 'server') return bringUpToDate(wanted, open);

  if (offlineNetworkUnavailable()) {
    return openCopy(wanted, true).catch((failure) => {
      // the line has returned meanwhile
      if (!offlineNetworkUnavailable()) return openExecution(wish);
      throw failure;
    });
  }
  if (!prefersPhone) return openOnline(wanted);
  return openCopy(wanted, true).catch((failure) => {
    // taken back since the worker's list was read: the server knows what became of it
    if (!isCopyGone(failure) && !lacksImages(failure)) throw failure;
    return openOnline(wanted);
  });
}

/**
 * What the server has takes the place of what is open, where nobody has edited it here, and of the phone's copy. The form
 * stays on its road: what the day's download has brought since is for the next visit.
 */
async function bringUpToDate(wanted: PhoneWish, open: OpenedExecution): Promise<OpenedExecution> {
  if (offlineNetworkUnavailable()) return open;
  const { _online_over_incomplete_local } = open.execution;
  const read = await askServer(wanted, { _online_over_incomplete_local });
  void wanted.query.client.invalidateQueries({ queryKey: executionQueryKeys.media(wanted.id) });
  // ended, or sent back: the phone's copy is not opened any more, and no answer builds on it
  if (!['PENDENTE', 'EM_ANDAMENTO'].includes(read.execution.status)) {
    await phone.blockRunnerStructure(wanted.identity, wanted.id).catch(() => {});
  }
  return read;
}

/** With a connection the phone's own copy still comes first: what was entered in it exists nowhere else. */
async function openOnline(wanted: PhoneWish): Promise<OpenedExecution> {
  const { id, identity, query, signal } = wanted;
  let own: OpenedExecution | null;
  try {
    own = await readOwn(identity, id);
  } catch (failure) {
    return hasNoResponse(failure) ? openCopy(wanted, false) : readSentBack(failure, id, signal);
  }
  if (own && !isUntouchedWithoutImages(own)) return own;
  if (own && (await holdsMedia(identity, id))) return own;
  const shown = () => query.client.getQueryData<OpenedExecution>(query.queryKey);
  const before = shown();
  async function ask(): Promise<OpenedExecution> {
    const [asked] = await Promise.allSettled([
      askServer(wanted, { _online_over_incomplete_local: own !== null }),
    ]);
    // the day's download has brought it while the server was silent: what was entered since is in that copy
    const open = shown();
    if (open && open !== before && saveStrategyOf(open.execution) !== 'server') return open;
    return asked.status === 'fulfilled' ? asked.value : Promise.reject(asked.reason);
  }
  return responseOrCopy(query, ask, () => openCopy(wanted, false));
}

async function readOwn(identity: OfflineIdentity, id: string): Promise<OpenedExecution | null> {
  const own = await readCreated(identity, id);
  if (own) return own;
  return (await localFirst.reading.owns(identity, id))
    ? asStructure(await phone.readRunnerStructure(identity, id))
    : null;
}

async function askServer(
  wanted: PhoneWish,
  marks: Pick<RunnerExecution, '_online_over_incomplete_local'>,
): Promise<OpenedExecution> {
  const { id, identity, signal } = wanted;
  const askedAt = new Date().toISOString();
  const getOnline = async () => {
    const sent = await created.resolveExecutionMapping(identity, id).catch(() => null);
    const { execution, sections } = await runnerServer.structure(sent?.serverExecutionId ?? id, signal);
    keepForm(identity, { execution, sections });
    if (sent) {
      const { remark, refused } = await created.unsentWork(identity, sent);
      execution.observacao_final ??= remark;
      Object.assign(execution, { _refused_answers: refused } satisfies Partial<RunnerExecution>);
    }
    return { execution, sections };
  };
  const { execution, sections } = await openOnServer({ ...phoneSide(wanted, false), getOnline });
  wanted.onServerOpened();
  return { sections, execution: { ...execution, ...marks }, askedAt };
}

/** Until the server has responded: it is asked again and again. */
export const isStandIn = ({ execution, askedAt }: OpenedExecution) =>
  saveStrategyOf(execution) === 'server' && !askedAt && !execution._late_answers;

/** As it was when it was last opened here, if it has ended without answers or photos that only this phone has. */
async function readEnded(identity: OfflineIdentity, id: string): Promise<ExecutionStructure | null> {
  const evidence = await waitingEvidence.list().catch(() => []);
  const hasRefusedFiles = evidence.some(({ executionId, refusal }) => executionId === id && refusal?.isOver);
  return phone.readEnded(identity, id, hasRefusedFiles);
}

async function openCopy(wanted: PhoneWish, offline: boolean): Promise<OpenedExecution> {
  return openLocalCopy(phoneSide(wanted, offline));
}

/** `offline` where there is no connection, or the phone's copy is wanted. */
function phoneSide({ id, identity, preparation, onAvailability }: PhoneWish, offline: boolean) {
  /** For all questions: each transaction may ask for the phone's screen lock. */
  let grant: Promise<string | null> | undefined;
  const local: NonNullable<RunnerStructureLoader['local']> = {
    async read() {
      const own = await readCreated(identity, id);
      if (own) return own;
      // without them, the copy is still the best there is
      await takeInNews(identity).catch(() => {});
      const read = offline ? phone.readPreparedRunnerStructureLocally : phone.readRunnerStructure;
      return asStructure(await read(identity, id));
    },
    mayBegin: preparation.mayBegin,
    async holds(structure) {
      // what waits here goes first, or the phone would be told of the answers from before
      await phone.sync(identity, { onlyNews: true }).catch(() => {});
      if (await phone.holdsStructure(identity, structure)) {
        preparation.missed.clear();
        return true;
      }
      // the line may go, or the app end, before the phone is told of all: the next visit shows no less than this one
      const news = { execution: id, answers: structure.execution.respostas };
      await tellPhone(identity, [news]).catch(() => {});
      return false;
    },
    async cache(structure, preparations, askedAt) {
      await phone.cacheRunnerStructure(identity, structure, preparations, askedAt);
      preparation.missed.clear();
    },
    block: () => phone.blockRunnerStructure(identity, id),
    async verify() {
      if (await created.ownsLocalExecution(identity, id)) return;
      await phone.verifyRunnerOfflineReady(identity, id);
    },
    async prepare(questionId, protocol, pendingStart) {
      grant ??= phone.getActiveGrant(identity);
      const known = (await grant) ?? throwCoded('OFFLINE_AUTHORIZATION_UNAVAILABLE');
      return preparation.inTurn(() =>
        runnerServer.prepareAnswer(id, questionId, known, { protocol, pendingStart }),
      );
    },
  };
  return { id, onAvailability, local };
}

async function readCreated(identity: OfflineIdentity, id: string): Promise<ExecutionStructure | null> {
  if (!(await created.ownsLocalExecution(identity, id))) return null;
  return asStructure(await created.readExecutionStructure(identity, id));
}

/** The phone's copies lack what only results show. */
const asStructure = (copy: object) => copy as ExecutionStructure;

/**
 * A phone that the server no longer trusts can't open its vault, and only that knows whether there is a copy with answers
 * that the server lacks. Nothing is opened past it but what was sent back: of that, no such copy counts any more.
 */
async function readSentBack(failure: unknown, id: string, signal?: AbortSignal): Promise<OpenedExecution> {
  if (!(failure instanceof EnrollmentError && failure.isRefusal)) throw failure;
  const askedAt = new Date().toISOString();
  const structure = await runnerServer.structure(id, signal).catch(() => null);
  if (structure?.execution.status !== 'CORRECAO_SOLICITADA') throw failure;
  return { ...structure, askedAt };
}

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

/** Whether the day's download has brought it. */
export const isBrought = (identity: OfflineIdentity, id: string): Promise<boolean> =>
  localFirst.reading.owns(identity, id).catch(() => false);

/** The phone holds nothing of the execution, or no longer. */
export const isCopyGone = (failure: unknown) => errorCodeOf(failure) === 'OFFLINE_STRUCTURE_UNAVAILABLE';

/**
 * The form of a copy that has left the phone while it was open, when the server doesn't show the execution to this
 * person any more: deleted, or given to somebody else. Null where that isn't so.
 */
export function withdrawnCopy(open: OpenedExecution | undefined, failure: unknown): OpenedExecution | null {
  if (!open?.execution._localfirst || !isExecutionGone(failure)) return null;
  const fate = {
    _localfirst_state: 'CONFLITO',
    _localfirst_error: 'WORK_PACKAGE_ASSIGNMENT_REMOVED',
  } as const;
  return { ...open, execution: { ...open.execution, ...fate } };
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
function isUntouchedWithoutImages({ execution }: OpenedExecution): boolean {
  const { _localfirst, _illustrations_ready, _localfirst_state, _localfirst_started, respostas } = execution;
  return (
    _localfirst === true &&
    _illustrations_ready === false &&
    _localfirst_state === 'EM_PREENCHIMENTO_LOCAL' &&
    _localfirst_started !== true &&
    respostas.length === 0
  );
}
