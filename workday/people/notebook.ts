/**
 * What a worker has entered in an execution, to compare with what the phone shows and the server holds. An interrupted
 * change may have been stored or not: the next look at the phone decides.
 */
import { isDeepStrictEqual } from 'node:util';
import type { OpenedExecution } from '../../src/app/runner/opened/openedExecution';
import { withUnsentAnswers } from '../../src/app/runner/state/operationsOverlay';
import { createRunnerState, questionsIn } from '../../src/app/runner/state/runnerState';
import { buildAnswerPayload, emptyAnswerDraft } from '../../src/form/filling/draftValues';
import type { AnswerPayload, GeolocationCapture } from '../../src/form/records/executionRecords';
import type { FormQuestion, FormSnapshot } from '../../src/form/records/formRecords';
import type { OfflineAnswerOperation } from '../../src/offline/outbox/outboxRecords';
import { canonicalJson } from '../../src/text/data/canonicalJson';
import { toAnswerCell } from '../../standins/backend/field/cells';

export type AnswersByQuestion = Record<string, AnswerPayload>;

export interface ExecutionContent {
  answers: AnswersByQuestion;
  /** Digests of the photos, signatures and files by question. */
  media: Record<string, string[]>;
  observation: string | null;
  /** Where the worker was at the start and at the finish. */
  start: GeolocationCapture | null;
  finish: GeolocationCapture | null;
}

export interface ExecutionState extends ExecutionContent {
  isFinished: boolean;
}

/** Returns what the form shows when the execution is opened, without photos, signatures and files. */
export function readForm(
  opened: OpenedExecution,
  unsent: readonly OfflineAnswerOperation[] = [],
): Omit<ExecutionContent, 'media'> {
  const form = withUnsentAnswers(createRunnerState(opened, { hasOutbox: false, pageIndex: 0 }), unsent);
  const answers = questionsIn(opened.sections).map((question) => [
    question.id,
    buildAnswerPayload(question, form.drafts[question.id] ?? emptyAnswerDraft()),
  ]);
  const { start, finish } = form.positions;
  return { answers: Object.fromEntries(answers), observation: form.finalObservation || null, start, finish };
}

/** Returns equal texts for equal content, whether it comes from the phone or the server. */
export function serialiseContent(
  form: FormSnapshot,
  { answers, media, observation, start, finish }: ExecutionContent,
): string {
  const questions = questionsIn(form.secoes);
  const known = new Set(questions.map(({ id }) => id));
  const astray = Object.keys(media).filter((id) => !known.has(id));
  const filled = questions.flatMap((question) => {
    const cell = toAnswerCell(question, answers[question.id]);
    const files = [...(media[question.id] ?? [])].sort();
    return cell.state === 'EMPTY' && files.length === 0 ? [] : [{ question: question.titulo, cell, files }];
  });
  return canonicalJson({ start, filled, astray, observation, finish });
}

const BLANK: ExecutionState = {
  answers: {},
  media: {},
  observation: null,
  start: null,
  finish: null,
  isFinished: false,
};

type StateChange = (filling: ExecutionState) => ExecutionState;

export const answered =
  (answer: AnswerPayload): StateChange =>
  (filling) => ({ ...filling, answers: { ...filling.answers, [answer.pergunta_id]: answer } });

export const withMedia =
  (questionId: string, change: (digests: string[]) => string[]): StateChange =>
  (filling) => ({
    ...filling,
    media: { ...filling.media, [questionId]: change(filling.media[questionId] ?? []) },
  });

export class NotebookPage {
  confirmed = BLANK;
  private interrupted: StateChange[] = [];
  /** Whether the worker has discarded the execution, which the server had ended. */
  isDiscarded = false;

  constructor(
    readonly executionId: string,
    readonly form: FormSnapshot,
  ) {}

  get questions(): FormQuestion[] {
    return questionsIn(this.form.secoes);
  }

  get content(): string {
    return serialiseContent(this.form, this.confirmed);
  }

  /** Whether nothing was entered that could be lost. */
  get isBlank(): boolean {
    return this.content === serialiseContent(this.form, BLANK);
  }

  /** If a question was answered on the phone and in a browser, the server may hold either answer. */
  matchesServer(server: ExecutionContent, browserAnswers: AnswersByQuestion = {}): boolean {
    const { answers } = this.confirmed;
    const merged = { ...answers };
    for (const question of this.questions) {
      const { id } = question;
      const browserAnswer = browserAnswers[id];
      const isStored = isDeepStrictEqual(
        toAnswerCell(question, browserAnswer),
        toAnswerCell(question, server.answers[id]),
      );
      if (browserAnswer && (isStored || !(id in answers))) merged[id] = browserAnswer;
    }
    return (
      serialiseContent(this.form, server) ===
      serialiseContent(this.form, { ...this.confirmed, answers: merged })
    );
  }

  /** Marks the change as interrupted while `act` runs, and as confirmed once that has succeeded. */
  async applyChange(change: StateChange, act: () => Promise<unknown>): Promise<void> {
    this.interrupted.push(change);
    await act();
    this.interrupted = this.interrupted.filter((other) => other !== change);
    this.confirmed = change(this.confirmed);
  }

  /** Whether the phone shows all confirmed changes, and otherwise only interrupted ones. */
  matchesPhone(shown: ExecutionState): boolean {
    const isSame = (filling: ExecutionState) =>
      filling.isFinished === shown.isFinished &&
      serialiseContent(this.form, filling) === serialiseContent(this.form, shown);
    const possible = [this.confirmed];
    for (const change of this.interrupted) possible.push(...possible.map(change));
    const found = possible.find(isSame);
    this.interrupted = [];
    this.confirmed = found ?? this.confirmed;
    return found !== undefined;
  }
}
