/**
 * Events that occur while an execution is filled, and how each changes the state. An answer causes `draftEdited` on
 * each keystroke, `saveStarted` when its field is left, then `answerSaved`, `saveFailed` or `saveHeldBack`.
 */
import type { AnswerDraft, DraftFile } from '../../../form/filling/answerDraft';
import type { RunnerValidationIssue } from '../../../form/filling/answerIssues';
import { draftFromAnswer, emptyAnswerDraft } from '../../../form/filling/draftValues';
import type {
  AnswerPayload,
  ExecutionStatus,
  GeolocationCapture,
} from '../../../form/records/executionRecords';
import type { ScheduleProposal } from '../../../form/records/fillingRecords';
import type { EvidenceQueueItem } from '../../../offline/evidence/evidenceRecords';
import type { MediaIndexItem, PendingCapture } from '../../../offline/localFirst/records/media';
import type { LocalExecutionView } from '../../../offline/localFirst/runner/displayedExecution';
import type { OfflineAnswerOperation } from '../../../offline/outbox/outboxRecords';
import type { OfflineAvailability } from '../../../offline/runnerReadiness/unavailableReason';
import { CAMERA_CAPTURE_NAME_PATTERN } from '../../../offline/vault/nativeMediaBridge';
import type { GeolocationRequirementBlock } from '../../core/location/requirement/GeolocationRequirementDialog';
import type { OpenedExecution, RunnerAnswer } from '../opened/openedExecution';
import { withConfirmedAnswers, withUnsentAnswers } from './operationsOverlay';
import { withQueuedFiles } from './queuedFiles';
import { withNewerAnswers, withRefreshedExecution } from './refreshedExecution';
import { isLocalFirst } from './runnerFacts';
import {
  answersByQuestion,
  correctionRoundIdOf,
  type EndRequest,
  FINAL_OBSERVATION,
  type LocalMedia,
  questionsIn,
  type RunnerAction,
  type RunnerState,
  type Saves,
} from './runnerState';
import {
  type UnsavedEntries,
  withAnswerConflict,
  withResolvedConflict,
  withRestoredEntries,
} from './unsavedEntries';
import { pageIndexAfterAnswer } from './visibleForm';

interface Events {
  // events that the worker causes
  draftEdited: { questionId: string; changes: Partial<AnswerDraft> };
  /** A draft that can't be saved was reset, as its question is hidden and nobody can correct it. */
  draftWithdrawn: { questionId: string };
  filesPicked: { questionId: string; files: readonly DraftFile[] };
  fileDropped: { questionId: string; fileId: string };
  finalObservationTyped: { text: string };
  /** The worker has resolved a conflict. `isTaken`: with their own entry instead of the other user's answer. */
  rivalSettled: { key: string; isTaken: boolean };
  pageOpened: { index: number };
  actionBegun: { action: RunnerAction };
  /** An action waits for a connection, and then continues by itself. */
  connectionAwaited: object;
  connectionFound: object;
  actionEnded: object;
  /** The worker wants to finish or cancel the execution; null if they no longer do. */
  endingWished: { ending: EndRequest | null };
  leaveBegun: object;
  leaveEnded: object;
  /** Something can't be saved, so the worker decides whether to leave without it. */
  leaveRefused: { reason: string };
  leaveSettled: object;

  // saves; `key` is the question's id, `FINAL_OBSERVATION`, or `signatureSaveKey` of the question
  saveStarted: { key: string };
  /** The save has been running for a long time, and may still succeed. */
  saveUnconfirmed: { key: string };
  answerSent: { questionId: string; draft: AnswerDraft };
  /** `draft` is the stored content, as the worker may have typed more since. */
  answerSaved: {
    questionId: string;
    draft: AnswerDraft;
    answer: RunnerAnswer;
    operation?: OfflineAnswerOperation;
  };
  /**
   * Another user has answered the question since the worker did. The worker's answer is not sent until they have
   * chosen.
   */
  rivalMet: { answer: RunnerAnswer };
  finalObservationSaved: { text: string | null };
  /** A signature was saved; `key` is its `signatureSaveKey`. */
  mediaSaved: { key: string; questionId: string };
  mediaRemoved: { questionId: string };
  /** `sent` is the answer if the server may have received it although the save failed. */
  saveFailed: { key: string; failure: unknown; sent?: AnswerPayload };
  /** Nothing was saved, as the start location is missing, another user has answered, or a signature was cleared. */
  saveHeldBack: { key: string };

  // events of photos, signatures and files
  fileChanged: { questionId: string; fileId: string; changes: Partial<DraftFile> };
  queueRead: { items: readonly EvidenceQueueItem[] };
  evidenceConfirmed: { questionId: string; answerId: string; uploadId: string };
  localMediaRead: { items: readonly MediaIndexItem[] };
  capturesRead: { captures: readonly PendingCapture[] };
  previewRead: { mediaId: string; url: string };
  recoveryStarted: object;
  recoveryEnded: { errors?: Readonly<Record<string, string>> };
  /** An answer or evidence was stored, which also starts the execution. */
  workStored: object;

  // events that restore entries, or bring updates from the phone and the server
  workRecalled: { work: UnsavedEntries };
  /** Whether recovery could store the unsaved entries. */
  workRemembered: { isSafe: boolean };
  executionRead: OpenedExecution;
  answersRead: { answers: readonly RunnerAnswer[] };
  operationsRead: { operations: readonly OfflineAnswerOperation[] };
  operationsSettled: { operations: readonly OfflineAnswerOperation[] };
  localViewRead: { view: LocalExecutionView | null };
  availabilityChanged: { availability: OfflineAvailability | null };

  // events of the locations at the start and the finish
  startCaptured: { capture: GeolocationCapture };
  startRefused: { capture: GeolocationCapture };
  startPossible: object;
  finishCaptured: { capture: GeolocationCapture };
  positionMissing: { block: GeolocationRequirementBlock; resumes: 'START' | 'FINISH' | null };
  positionDialogClosed: object;

  // events during the finish
  issuesFound: { issues: readonly RunnerValidationIssue[] };
  finishStep: { text: string; canContinue?: boolean };
  finishPaused: object;
  schedulesProposed: { proposals: readonly ScheduleProposal[] };
  finishedOnDevice: object;
}

export type RunnerEvent = { [Type in keyof Events]: { type: Type } & Events[Type] }[keyof Events];

type EventReducers = { [Type in keyof Events]: (state: RunnerState, event: Events[Type]) => RunnerState };

export function runnerReducer(state: RunnerState, event: RunnerEvent): RunnerState {
  const reducer = REDUCERS[event.type] as (state: RunnerState, event: RunnerEvent) => RunnerState;
  return reducer(state, event);
}

const REDUCERS: EventReducers = {
  draftEdited: (state, { questionId, changes }) => {
    const next = withChangedDraft(state, questionId, (draft) => ({ ...draft, ...changes }));
    return {
      ...next,
      pageIndex: pageIndexAfterAnswer(state, next.drafts),
      issues: withoutQuestionIssue(state, questionId),
    };
  },
  draftWithdrawn: (state, { questionId }) => ({
    ...withChangedDraft(state, questionId, ({ files }) => ({
      ...(state.savedDrafts[questionId] ?? emptyAnswerDraft()),
      files,
    })),
    saves: { ...state.saves, failures: withoutSaveFailure(state.saves.failures, questionId) },
  }),
  filesPicked: (state, { questionId, files }) => ({
    ...withChangedDraft(state, questionId, (draft) => ({ ...draft, files: [...draft.files, ...files] })),
    issues: withoutQuestionIssue(state, questionId),
  }),
  fileDropped: (state, { questionId, fileId }) =>
    withChangedDraft(state, questionId, (draft) => withoutFile(draft, fileId)),
  finalObservationTyped: (state, { text }) => ({ ...state, finalObservation: text }),
  rivalSettled: (state, { key, isTaken }) => withResolvedConflict(state, key, isTaken),
  pageOpened: (state, { index }) =>
    index === state.pageIndex ? state : { ...state, pageIndex: index, pageChanges: state.pageChanges + 1 },
  actionBegun: (state, { action }) => ({ ...state, action }),
  connectionAwaited: (state) => ({ ...state, awaitsConnection: true }),
  connectionFound: (state) => ({ ...state, awaitsConnection: false }),
  actionEnded: (state) => ({ ...state, action: null, awaitsConnection: false }),
  endingWished: (state, { ending }) => ({
    ...state,
    ending: ending && { ...ending, round: correctionRoundIdOf(state.execution) },
  }),
  leaveBegun: (state) => ({ ...state, isLeaving: true }),
  leaveEnded: (state) => ({ ...state, isLeaving: false }),
  leaveRefused: (state, { reason }) => ({ ...state, leaveRefusal: reason }),
  leaveSettled: (state) => ({ ...state, leaveRefusal: null }),

  saveStarted: (state, { key }) => ({
    ...state,
    saves: {
      ...state.saves,
      running: { ...state.saves.running, [key]: (state.saves.running[key] ?? 0) + 1 },
    },
  }),
  saveUnconfirmed: (state, { key }) => ({
    ...state,
    saves: { ...state.saves, unconfirmed: new Set(state.saves.unconfirmed).add(key) },
  }),
  answerSent: (state, { questionId, draft }) => ({
    ...state,
    saves: { ...state.saves, sending: { ...state.saves.sending, [questionId]: draft } },
  }),
  answerSaved: (state, { questionId, draft, answer, operation }) => ({
    ...state,
    status: toStartedStatus(state.status),
    answers: { ...state.answers, [questionId]: answer },
    savedDrafts: { ...state.savedDrafts, [questionId]: { ...draft, files: [] } },
    operations: replaceOutboxAnswer(state.operations, questionId, operation),
    saves: { ...withoutRunningSave(state, questionId), hasSaved: true },
  }),
  rivalMet: (state, { answer }) => withAnswerConflict(state, answer),
  finalObservationSaved: (state, { text }) => ({
    ...state,
    execution: { ...state.execution, observacao_final: text },
    status: text ? toStartedStatus(state.status) : state.status,
    saves: { ...withoutRunningSave(state, FINAL_OBSERVATION), hasSaved: true },
  }),
  mediaSaved: (state, { key, questionId }) => ({
    ...state,
    status: toStartedStatus(state.status),
    issues: withoutQuestionIssue(state, questionId),
    saves: { ...withoutRunningSave(state, key), hasSaved: true },
  }),
  mediaRemoved: (state, { questionId }) => ({ ...state, issues: withoutQuestionIssue(state, questionId) }),
  saveFailed: (state, { key, failure, sent }) => {
    const saves = withoutRunningSave(state, key);
    const failures = new Map(saves.failures).set(key, failure);
    return {
      ...state,
      saves: { ...saves, failures, sentWithoutResponse: withDraftSentWithoutResponse(saves, key, sent) },
    };
  },
  saveHeldBack: (state, { key }) => ({ ...state, saves: withoutRunningSave(state, key) }),

  fileChanged: (state, { questionId, fileId, changes }) =>
    withChangedDraft(state, questionId, (draft) => ({
      ...draft,
      files: draft.files.map((file) => (file.id === fileId ? { ...file, ...changes } : file)),
    })),
  queueRead: (state, { items }) => ({
    ...withQueuedFiles(state, items),
    // keeps the same array while the queue stays empty, so that nothing renders again
    queued: items.length + state.queued.length > 0 ? items : state.queued,
    isMediaRead: state.isMediaRead || !isLocalFirst(state),
  }),
  evidenceConfirmed: (state, { questionId, answerId, uploadId }) => ({
    // removes the local photo, as the form now shows the server's
    ...withChangedDraft(state, questionId, (draft) => withoutFile(draft, uploadId)),
    queued: state.queued.filter(({ client_upload_id }) => client_upload_id !== uploadId),
    status: toStartedStatus(state.status),
    answers: {
      ...state.answers,
      [questionId]: { ...state.answers[questionId], id: answerId, pergunta_id: questionId },
    },
  }),
  localMediaRead: (state, { items }) => ({
    ...withoutStoredFiles(state, items),
    media: withoutStoredCameraPhotos({ ...state.media, items }),
    isMediaRead: true,
  }),
  capturesRead: (state, { captures }) => ({
    ...state,
    media: withoutStoredCameraPhotos({ ...state.media, captures }),
  }),
  previewRead: (state, { mediaId, url }) => ({
    ...state,
    media: { ...state.media, previews: { ...state.media.previews, [mediaId]: url } },
  }),
  recoveryStarted: (state) => ({ ...state, media: { ...state.media, isRecovering: true } }),
  recoveryEnded: (state, { errors = state.media.captureErrors }) => ({
    ...state,
    media: { ...state.media, isRecovering: false, captureErrors: errors },
  }),
  workStored: (state) => ({ ...state, status: toStartedStatus(state.status) }),

  workRecalled: (state, { work }) => withRestoredEntries(state, work),
  workRemembered: (state, { isSafe }) =>
    isSafe === state.canRecover ? state : { ...state, canRecover: isSafe },
  executionRead: withRefreshedExecution,
  answersRead: (state, { answers }) => withNewerAnswers(state, answers),
  operationsRead: (state, { operations }) => ({
    ...withUnsentAnswers(state, operations),
    operations,
    operationsLoaded: true,
  }),
  operationsSettled: (state, { operations }) => ({
    ...withConfirmedAnswers(state, operations),
    operations,
    operationsLoaded: true,
  }),
  localViewRead: (state, { view }) => {
    const serverStatus = view?.progress.localFirstServerStatus;
    const { respostas, _local_preserved_answers } = state.execution;
    // if the form shows answers that the server has refused, the server's answers must not replace them
    const isInspection = respostas === _local_preserved_answers;
    return serverStatus && view && !isInspection
      ? { ...withServerAnswers(state, view), status: serverStatus as ExecutionStatus, localView: view }
      : { ...state, localView: view };
  },
  availabilityChanged: (state, { availability }) => ({ ...state, availability }),

  startCaptured: (state, { capture }) => ({
    ...state,
    positions: { ...state.positions, start: capture, startFailure: null },
  }),
  startRefused: (state, { capture }) => ({
    ...state,
    positions: { ...state.positions, startFailure: capture },
  }),
  startPossible: (state) => ({ ...state, positions: { ...state.positions, startFailure: null } }),
  finishCaptured: (state, { capture }) => ({
    ...state,
    positions: { ...state.positions, finish: capture },
  }),
  positionMissing: (state, { block, resumes }) => ({
    ...state,
    positions: { ...state.positions, block, resumes },
  }),
  positionDialogClosed: (state) => ({
    ...state,
    positions: { ...state.positions, block: null, resumes: null },
  }),

  issuesFound: (state, { issues }) => ({ ...state, issues }),
  finishStep: (state, { text, canContinue = false }) => ({ ...state, busy: { text, canContinue } }),
  finishPaused: (state) => ({ ...state, busy: null }),
  schedulesProposed: (state, { proposals }) => ({ ...state, proposals }),
  finishedOnDevice: (state) => ({ ...state, finishedOnDevice: true, status: 'FINALIZADA' }),
};

/** The first answer or file that is stored starts a planned execution. */
const toStartedStatus = (status: ExecutionStatus): ExecutionStatus =>
  status === 'PENDENTE' ? 'EM_ANDAMENTO' : status;

function withChangedDraft(
  state: RunnerState,
  questionId: string,
  change: (draft: AnswerDraft) => AnswerDraft,
): RunnerState {
  const draft = state.drafts[questionId] ?? emptyAnswerDraft();
  return { ...state, drafts: { ...state.drafts, [questionId]: change(draft) } };
}

const withoutFile = (draft: AnswerDraft, fileId: string): AnswerDraft => ({
  ...draft,
  files: draft.files.filter(({ id }) => id !== fileId),
});

function withoutQuestionIssue({ issues }: RunnerState, questionId: string) {
  return issues.some((issue) => issue.questionId === questionId)
    ? issues.filter((issue) => issue.questionId !== questionId)
    : issues;
}

function withoutSaveFailure(
  failures: ReadonlyMap<string, unknown>,
  key: string,
): ReadonlyMap<string, unknown> {
  if (!failures.has(key)) return failures;
  const rest = new Map(failures);
  rest.delete(key);
  return rest;
}

function withoutRunningSave({ saves }: RunnerState, key: string) {
  const { [key]: count = 1, ...others } = saves.running;
  const { [key]: _, ...sending } = saves.sending;
  const unconfirmed = new Set(saves.unconfirmed);
  unconfirmed.delete(key);
  return {
    ...saves,
    sending,
    unconfirmed,
    running: count > 1 ? { ...others, [key]: count - 1 } : others,
    // clears the error of an earlier save of the same entry
    failures: withoutSaveFailure(saves.failures, key),
  };
}

function withDraftSentWithoutResponse(
  { sentWithoutResponse }: Saves,
  questionId: string,
  sent: AnswerPayload | undefined,
) {
  if (!sent) return sentWithoutResponse;
  return {
    ...sentWithoutResponse,
    [questionId]: [...(sentWithoutResponse[questionId] ?? []), draftFromAnswer(sent)],
  };
}

/**
 * A question has at most one unconfirmed answer in the outbox. Without `operation`, it is only removed, as the last
 * answer was sent directly.
 */
function replaceOutboxAnswer(
  operations: readonly OfflineAnswerOperation[],
  questionId: string,
  operation: OfflineAnswerOperation | undefined,
) {
  const others = operations.filter(({ question_id }) => question_id !== questionId);
  return operation ? [...others, operation] : others;
}

/**
 * Removes files from the drafts once the phone has stored them. Photos recovered from the camera have other ids, and
 * are matched by name.
 */
function withoutStoredFiles(state: RunnerState, items: readonly MediaIndexItem[]): RunnerState {
  const isStored = ({ id, file }: DraftFile) =>
    items.some(
      ({ client_upload_id, name }) =>
        client_upload_id === id || (name === file.name && CAMERA_CAPTURE_NAME_PATTERN.test(name)),
    );
  const drafts = { ...state.drafts };
  let isChanged = false;
  for (const [questionId, draft] of Object.entries(state.drafts)) {
    const files = draft.files.filter((file) => !isStored(file));
    if (files.length === draft.files.length) continue;
    drafts[questionId] = { ...draft, files };
    isChanged = true;
  }
  return isChanged ? { ...state, drafts } : state;
}

/** Removes photos from the list of unstored camera photos once the phone has stored them. */
function withoutStoredCameraPhotos(media: LocalMedia): LocalMedia {
  const stored = new Set(media.items.map(({ name }) => name));
  return { ...media, captures: media.captures.filter(({ capture_name }) => !stored.has(capture_name)) };
}

/** Shows the server's answers once it has processed the execution. */
function withServerAnswers(state: RunnerState, view: LocalExecutionView): RunnerState {
  const answers = answersByQuestion(view.answers);
  const drafts = Object.fromEntries(
    questionsIn(state.sections).map(({ id }) => {
      const answer = answers[id];
      const files = state.drafts[id]?.files ?? [];
      return [id, { ...(answer ? draftFromAnswer(answer) : emptyAnswerDraft()), files }];
    }),
  );
  return { ...state, answers, drafts, savedDrafts: drafts };
}
