/** What it means that the server refuses an execution that was created here, or some of it. */
import type { OfflineCreatedExecution } from './creationRecords';

type Refusable = Pick<OfflineCreatedExecution, 'syncState' | 'refusedAnswers'>;

/** The execution has ended without this phone: as `errorCode`, in place of the server's own. */
export const CREATED_CANCELLED = 'OFFLINE_CREATION_CANCELLED';
/** Deleted, or given to somebody else: then it may come back. */
export const CREATED_GONE = 'OFFLINE_CREATION_GONE';

export const NO_REFUSAL = {
  errorCode: null,
  errorMessage: null,
  refusedStep: null,
  refused: undefined,
} as const;

/** Nothing more of it arrives until the server takes the step that it has refused. */
export const isRefused = ({ syncState }: Pick<Refusable, 'syncState'>) =>
  syncState === 'CONFLICT' || syncState === 'ERROR';

/** Former versions forget a refusal, and leave its count behind. */
export const refusedSoFar = (entry: Pick<OfflineCreatedExecution, 'syncState' | 'refused'>) =>
  isRefused(entry) ? entry.refused : undefined;

/** Nothing more can be entered: the execution was cancelled, deleted or given away, or finished by somebody else. */
export const isEndedElsewhere = (
  entry: Pick<OfflineCreatedExecution, 'syncState' | 'localStatus' | 'errorCode'>,
) =>
  isRefused(entry)
    ? entry.errorCode === CREATED_CANCELLED || entry.errorCode === CREATED_GONE
    : entry.syncState === 'SYNCED' && entry.localStatus === 'EM_ANDAMENTO';

/** The server has the work, but for answers that exist only here. */
export const isSentInPart = ({ syncState, refusedAnswers = [] }: Refusable) =>
  syncState === 'SYNCED' && refusedAnswers.length > 0;

/** With a date, former versions would drop it a day later, and with it the answers that exist only here. */
export const sentAtOf = ({ refusedAnswers = [] }: Pick<Refusable, 'refusedAnswers'>, date: string) =>
  refusedAnswers.length > 0 ? 'in part' : date;

type Refused = Pick<OfflineCreatedExecution, 'errorMessage' | 'refusedStep' | 'refusedAnswers'>;

/** What the server refuses of an execution that was created here, and why, a line each; empty when it takes all. */
export function refusalText({ errorMessage, refusedStep, refusedAnswers = [] }: Refused): string {
  const answers = refusedAnswers.map(({ title, sentence }) => `“${title}”: ${sentence}`);
  // the sentence on an answer stands beside its question
  const isNamed = refusedStep === 'answers' && refusedAnswers.some(({ isFinal }) => !isFinal);
  return [isNamed ? null : errorMessage, ...answers].filter(Boolean).join('\n');
}
