/** What it means if the server refuses an execution that was created on this phone, or some of its answers. */
import type { OfflineCreatedExecution } from './creationRecords';

type Refusable = Pick<OfflineCreatedExecution, 'syncState' | 'refusedAnswers'>;

/** Stored as `errorCode`, in place of the server's code, if the execution was cancelled on the server. */
export const CREATED_CANCELLED = 'OFFLINE_CREATION_CANCELLED';
/** Stored as `errorCode` if the execution was deleted, or given to another worker, which can be undone. */
export const CREATED_GONE = 'OFFLINE_CREATION_GONE';

export const NO_REFUSAL = {
  errorCode: null,
  errorMessage: null,
  refusedStep: null,
  refused: undefined,
} as const;

/** Whether the server has refused a step of the upload. Later steps wait until that step is accepted. */
export const isExecutionRefused = ({ syncState }: Pick<Refusable, 'syncState'>) =>
  syncState === 'CONFLICT' || syncState === 'ERROR';

/** Ignores the history that former app versions leave behind when a refusal is over. */
export const refusalHistoryOf = (entry: Pick<OfflineCreatedExecution, 'syncState' | 'refused'>) =>
  isExecutionRefused(entry) ? entry.refused : undefined;

/**
 * Whether the execution was cancelled, deleted, given away, or finished by another user, so that nothing more can be
 * entered.
 */
export const isExecutionEndedElsewhere = (
  entry: Pick<OfflineCreatedExecution, 'syncState' | 'localStatus' | 'errorCode'>,
) =>
  isExecutionRefused(entry)
    ? entry.errorCode === CREATED_CANCELLED || entry.errorCode === CREATED_GONE
    : entry.syncState === 'SYNCED' && entry.localStatus === 'EM_ANDAMENTO';

/** Whether the server has the execution, but refused answers, which exist only on this phone. */
export const isExecutionPartlySent = ({ syncState, refusedAnswers = [] }: Refusable) =>
  syncState === 'SYNCED' && refusedAnswers.length > 0;

/**
 * Returns `date`, or a text that is no date while refused answers exist only on this phone: former app versions delete
 * them a day after a date.
 */
export const sentDateIfComplete = (
  { refusedAnswers = [] }: Pick<Refusable, 'refusedAnswers'>,
  date: string,
) => (refusedAnswers.length > 0 ? 'in part' : date);

type Refused = Pick<OfflineCreatedExecution, 'errorMessage' | 'refusedStep' | 'refusedAnswers'>;

/** Lists what the server refuses of a created execution and why, one line each; empty if it accepts everything. */
export function formatRefusals({ errorMessage, refusedStep, refusedAnswers = [] }: Refused): string {
  const answers = refusedAnswers.map(({ title, sentence }) => `“${title}”: ${sentence}`);
  // `errorMessage` would repeat the text that is listed with the answer
  const isNamed = refusedStep === 'answers' && refusedAnswers.some(({ isFinal }) => !isFinal);
  return [isNamed ? null : errorMessage, ...answers].filter(Boolean).join('\n');
}
