/** State of the screen on which an execution is filled. Only the events in `runnerReducer.ts` change it. */
import type { AnswerDraft } from '../../../form/filling/answerDraft';
import type { RunnerValidationIssue } from '../../../form/filling/answerIssues';
import { draftFromAnswer, emptyAnswerDraft } from '../../../form/filling/draftValues';
import type { ExecutionStatus, GeolocationCapture } from '../../../form/records/executionRecords';
import type { ScheduleProposal } from '../../../form/records/fillingRecords';
import type { FormQuestion, FormSection } from '../../../form/records/formRecords';
import type { EvidenceQueueItem } from '../../../offline/evidence/evidenceRecords';
import type { MediaIndexItem, PendingCapture } from '../../../offline/localFirst/records/media';
import type { LocalExecutionView } from '../../../offline/localFirst/runner/displayedExecution';
import type { OfflineAnswerOperation } from '../../../offline/outbox/outboxRecords';
import type { OfflineAvailability } from '../../../offline/runnerReadiness/unavailableReason';
import type { GeolocationRequirementBlock } from '../../core/location/requirement/GeolocationRequirementDialog';
import type { OpenedExecution, RunnerAnswer, RunnerExecution } from '../opened/openedExecution';

/** Values by question id; questions without a value are missing. */
export type ByQuestion<Value> = Readonly<Record<string, Value>>;

/** Key of the final observation in `Saves`; answers have their question's id there. */
export const FINAL_OBSERVATION = '__final_observation';

/** Key of a question's signature in `Saves`. It differs from the answer's key, as only one of both saves may fail. */
export const signatureSaveKey = (questionId: string) => `signature:${questionId}`;

export interface Saves {
  /** Number of running saves, by key. */
  running: Readonly<Record<string, number>>;
  /** Running saves that the server hasn't confirmed for a long time. */
  unconfirmed: ReadonlySet<string>;
  /** The last failure of each save that has not succeeded since. */
  failures: ReadonlyMap<string, unknown>;
  /** Drafts that are being saved. */
  sending: ByQuestion<AnswerDraft>;
  /** Drafts that were sent, but got no response. They may still arrive, and overwrite newer answers. */
  sentWithoutResponse: ByQuestion<readonly AnswerDraft[]>;
  hasSaved: boolean;
}

/** Photos, signatures and files that the phone stores for an execution that is filled on it. */
export interface LocalMedia {
  items: readonly MediaIndexItem[];
  /** Thumbnails as data URLs, by media id. */
  previews: Readonly<Record<string, string>>;
  /** Camera photos that the phone's store doesn't have yet. */
  captures: readonly PendingCapture[];
  isRecovering: boolean;
  /** Why camera photos could not be stored, by file name. */
  captureErrors: Readonly<Record<string, string>>;
}

export interface Positions {
  start: GeolocationCapture | null;
  finish: GeolocationCapture | null;
  /** Why the required start location is missing. */
  startFailure: GeolocationCapture | null;
  /** Why the worker can't continue, shown in a dialog. */
  block: GeolocationRequirementBlock | null;
  /** The step that continues by itself once the location is available. */
  resumes: 'START' | 'FINISH' | null;
}

/** The worker's request to finish or cancel the execution, which the server hasn't received yet. */
export type EndRequest = { kind: 'finish' } | { kind: 'cancel'; reason: string };

export type PendingEndRequest = EndRequest & {
  /** See `correctionRoundIdOf`. Missing in records of former versions of the app. */
  round?: string | null;
  /** The app was restarted since, so the worker is asked whether they still want to finish or cancel. */
  isOffered?: true;
};

/**
 * Identifies a round of filling. Each finish ends a round, and a correction begins the next. A stored request to finish
 * is only valid in its own round, as it would otherwise submit the execution uncorrected.
 */
export const correctionRoundIdOf = ({ finalizado_em }: Pick<RunnerExecution, 'finalizado_em'>) =>
  finalizado_em;

/** Actions that the worker starts with a button, and waits for. */
export type RunnerAction = 'move' | 'finish' | 'cancel' | 'remove';

export interface RunnerState {
  execution: RunnerExecution;
  sections: readonly FormSection[];
  askedAt: OpenedExecution['askedAt'];
  /** Changes as soon as something is saved, before `execution` is loaded again. */
  status: ExecutionStatus;
  /** Progress of the phone's copy; null for other executions. */
  localView: LocalExecutionView | null;
  availability: OfflineAvailability | null;
  finishedOnDevice: boolean;

  answers: ByQuestion<RunnerAnswer>;
  drafts: ByQuestion<AnswerDraft>;
  /** Drafts as they were last saved, without their files. A draft that differs from them is unsaved. */
  savedDrafts: ByQuestion<AnswerDraft>;
  finalObservation: string;
  /** The worker's entries for questions that another user has answered since, until the worker has chosen. */
  conflictingDrafts: ByQuestion<AnswerDraft>;
  saves: Saves;
  /** Whether recovery keeps the unsaved entries if the app ends. */
  canRecover: boolean;
  /** Answers in the outbox, which are sent one by one. */
  operations: readonly OfflineAnswerOperation[];
  operationsLoaded: boolean;
  issues: readonly RunnerValidationIssue[];

  media: LocalMedia;
  /** Evidence that waits to be uploaded. */
  queued: readonly EvidenceQueueItem[];
  /** Whether the evidence on this device was read. */
  isMediaRead: boolean;

  positions: Positions;
  pageIndex: number;
  /** Number of page changes. `pageIndex` also changes when an answer shows or hides earlier pages. */
  pageChanges: number;
  action: RunnerAction | null;
  /** The worker's request to finish or cancel, until the server knows it or the worker changes their mind. */
  ending: PendingEndRequest | null;
  /** Whether the action waits until the server can be reached again. */
  awaitsConnection: boolean;
  isLeaving: boolean;
  /** Why leaving would lose entries. */
  leaveRefusal: string | null;
  /** Step of the running finish, shown over the screen; with `canContinue`, the worker may go on filling instead. */
  busy: { text: string; canContinue: boolean } | null;
  proposals: readonly ScheduleProposal[];
}

export const questionsIn = (sections: readonly FormSection[]): FormQuestion[] =>
  sections.flatMap((section) => section.questions);

export function answersByQuestion(answers: readonly RunnerAnswer[]): Record<string, RunnerAnswer> {
  return Object.fromEntries(answers.map((answer) => [answer.pergunta_id, answer]));
}

export function createRunnerState(
  { execution, sections, askedAt }: OpenedExecution,
  { hasOutbox, pageIndex }: { hasOutbox: boolean; pageIndex: number },
): RunnerState {
  const answers = answersByQuestion(execution.respostas);
  const drafts = Object.fromEntries(
    questionsIn(sections).map((question) => {
      const answer = answers[question.id];
      return [question.id, answer ? draftFromAnswer(answer) : emptyAnswerDraft(question)];
    }),
  );
  return {
    execution,
    sections,
    askedAt,
    status: execution.status,
    localView: null,
    availability: null,
    finishedOnDevice: false,
    answers,
    drafts,
    savedDrafts: drafts,
    finalObservation: execution.observacao_final ?? '',
    conflictingDrafts: {},
    saves: {
      running: {},
      unconfirmed: new Set(),
      failures: new Map(),
      sending: {},
      sentWithoutResponse: {},
      hasSaved: false,
    },
    canRecover: true,
    operations: [],
    operationsLoaded: !hasOutbox,
    issues: [],
    media: { items: [], previews: {}, captures: [], isRecovering: false, captureErrors: {} },
    queued: [],
    isMediaRead: false,
    positions: {
      start: execution.geolocalizacao_inicio,
      finish: execution.geolocalizacao_fim,
      startFailure: null,
      block: null,
      resumes: null,
    },
    pageIndex,
    pageChanges: 0,
    action: null,
    ending: null,
    awaitsConnection: false,
    isLeaving: false,
    leaveRefusal: null,
    busy: null,
    proposals: [],
  };
}
