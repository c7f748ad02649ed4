/** Everything that the screen knows while one execution is filled. It changes only by the events of `runnerReducer.ts`. */
import type { AnswerDraft } from '../../../form/filling/answerDraft';
import type { RunnerValidationIssue } from '../../../form/filling/answerIssues';
import { draftFromAnswer, emptyAnswerDraft } from '../../../form/filling/draftValues';
import type { ExecutionStatus, GeolocationCapture } from '../../../form/records/executionRecords';
import type { ScheduleProposal } from '../../../form/records/fillingRecords';
import type { FormQuestion, FormSection } from '../../../form/records/formRecords';
import type { EvidenceQueueItem } from '../../../offline/evidence/evidenceRecords';
import type { MediaIndexItem, PendingCapture } from '../../../offline/localFirst/records/media';
import type { LocalExecutionView } from '../../../offline/localFirst/runner/localView';
import type { OfflineAnswerOperation } from '../../../offline/outbox/outboxRecords';
import type { OfflineAvailability } from '../../../offline/runnerReadiness/unavailableReason';
import type { GeolocationRequirementBlock } from '../../core/location/requirement/GeolocationRequirementDialog';
import type { OpenedExecution, RunnerAnswer, RunnerExecution } from '../opened/openedExecution';

/** What is known by question; a question that is missing has none. */
export type ByQuestion<Value> = Readonly<Record<string, Value>>;

/** Under this key the closing remark stands among the saves; an answer stands there under its question's id. */
export const FINAL_OBSERVATION = '__final_observation';

/** The failed signature of a question stands apart from its answer, which may be saved. */
export const signatureKey = (questionId: string) => `signature:${questionId}`;

export interface Saves {
  /** How many are under way, by the key of what they save. */
  running: Readonly<Record<string, number>>;
  /** Of them: those for whose confirmation people have waited for long. */
  unconfirmed: ReadonlySet<string>;
  /** The last failure of what hasn't been saved since. */
  failures: ReadonlyMap<string, unknown>;
  /** What is on its way to its store. */
  sending: ByQuestion<AnswerDraft>;
  /** What was sent, and has perhaps not arrived yet: it could undo what is saved in the meantime. */
  unheard: ByQuestion<readonly AnswerDraft[]>;
  hasSaved: boolean;
}

/** The photos, signatures and files that the phone keeps for an execution that is filled on it. */
export interface LocalMedia {
  items: readonly MediaIndexItem[];
  /** Small pictures as data URLs, by media id. */
  previews: Readonly<Record<string, string>>;
  /** Photos that the camera has taken and the phone's store has not taken over yet. */
  captures: readonly PendingCapture[];
  isRecovering: boolean;
  /** Why a capture could not be taken over, by its name. */
  captureErrors: Readonly<Record<string, string>>;
}

export interface Positions {
  start: GeolocationCapture | null;
  finish: GeolocationCapture | null;
  /** Why there is no position of the start although the form requires one. */
  startFailure: GeolocationCapture | null;
  /** What keeps the worker from going on, explained in a dialog. */
  block: GeolocationRequirementBlock | null;
  /** What goes on by itself once the position is available. */
  resumes: 'START' | 'FINISH' | null;
}

/** What the worker has asked of the server, which hasn't heard it yet. A cancellation says why. */
export type Ending = { kind: 'finish' } | { kind: 'cancel'; reason: string };

export type WishedEnding = Ending & {
  /** See `roundOf`. Missing in what former versions of the app remember. */
  round?: string | null;
  /** The app has ended since: the worker is asked whether they still want it. */
  isOffered?: true;
};

/**
 * Each finish ends a round of filling, and a correction begins the next one. A wish to end the execution holds for its
 * own round alone: in the next one it would send the work back uncorrected.
 */
export const roundOf = ({ finalizado_em }: Pick<RunnerExecution, 'finalizado_em'>) => finalizado_em;

/** What the worker has asked for and waits for. */
export type RunnerAction = 'move' | 'finish' | 'cancel' | 'remove';

export interface RunnerState {
  execution: RunnerExecution;
  sections: readonly FormSection[];
  askedAt: OpenedExecution['askedAt'];
  /** Ahead of the execution's own once something was saved here. */
  status: ExecutionStatus;
  /** How far the phone's own copy has come; null for any other. */
  localView: LocalExecutionView | null;
  availability: OfflineAvailability | null;
  finishedOnDevice: boolean;

  answers: ByQuestion<RunnerAnswer>;
  drafts: ByQuestion<AnswerDraft>;
  /** The drafts that are safely stored, without their files. What differs from them is unsaved. */
  savedDrafts: ByQuestion<AnswerDraft>;
  finalObservation: string;
  /** What an earlier visit had entered where somebody else has answered since, until the worker has chosen. */
  rivals: ByQuestion<AnswerDraft>;
  saves: Saves;
  /** Whether the phone keeps over the end of the app what isn't saved yet. */
  canRemember: boolean;
  /** Answers that travel one by one. */
  operations: readonly OfflineAnswerOperation[];
  /** Whether it is known which answers still wait in the outbox. */
  operationsLoaded: boolean;
  issues: readonly RunnerValidationIssue[];

  media: LocalMedia;
  /** Photos and files on their way to the server. */
  queued: readonly EvidenceQueueItem[];
  /** Whether it is known which of them this device keeps. */
  isMediaRead: boolean;

  positions: Positions;
  pageIndex: number;
  /** The index alone doesn't tell whether it is still the same page: others before it come and go. */
  pageTurns: number;
  action: RunnerAction | null;
  /** How the worker wants to end the execution, until the server knows or they have thought better of it. */
  ending: WishedEnding | null;
  /** The action goes on once the server can be reached again. */
  awaitsConnection: boolean;
  isLeaving: boolean;
  /** Why leaving would lose something. */
  leaveRefusal: string | null;
  /** What a finish is doing, shown over the screen; `canContinue` offers to go on filling instead. */
  busy: { text: string; canContinue: boolean } | null;
  proposals: readonly ScheduleProposal[];
}

export const questionsIn = (sections: readonly FormSection[]): FormQuestion[] =>
  sections.flatMap((section) => section.questions);

export function answersByQuestion(answers: readonly RunnerAnswer[]): Record<string, RunnerAnswer> {
  return Object.fromEntries(answers.map((answer) => [answer.pergunta_id, answer]));
}

export function beginRunner(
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
    rivals: {},
    saves: {
      running: {},
      unconfirmed: new Set(),
      failures: new Map(),
      sending: {},
      unheard: {},
      hasSaved: false,
    },
    canRemember: true,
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
    pageTurns: 0,
    action: null,
    ending: null,
    awaitsConnection: false,
    isLeaving: false,
    leaveRefusal: null,
    busy: null,
    proposals: [],
  };
}
