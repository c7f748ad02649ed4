/**
 * What a worker has entered in an execution, to compare with what the phone shows and the server holds. An interrupted
 * change may have been stored or not: the next look at the phone decides.
 */
import { isDeepStrictEqual } from 'node:util';
import type { AnswerPayload } from '../../src/form/records/executionRecords';
import type { FormQuestion, FormSnapshot } from '../../src/form/records/formRecords';
import { canonicalJson } from '../../src/text/data/canonicalJson';
import { toAnswerCell } from '../../standins/backend/field/cells';

export type Answers = Record<string, AnswerPayload>;

export interface Content {
  answers: Answers;
  /** Digests of the photos, signatures and files by question. */
  media: Record<string, string[]>;
  observation: string | null;
}

export interface Filling extends Content {
  isFinished: boolean;
}

const questionsOf = ({ secoes }: FormSnapshot) => secoes.flatMap(({ questions }) => questions);

/** Returns equal texts for equal content, whether it comes from the phone or the server. */
export function inOneWord(form: FormSnapshot, { answers, media, observation }: Content): string {
  const known = new Set(questionsOf(form).map(({ id }) => id));
  const astray = Object.keys(media).filter((id) => !known.has(id));
  const filled = questionsOf(form).flatMap((question) => {
    const cell = toAnswerCell(question, answers[question.id]);
    const files = [...(media[question.id] ?? [])].sort();
    return cell.state === 'EMPTY' && files.length === 0 ? [] : [{ question: question.titulo, cell, files }];
  });
  return canonicalJson({ observation, filled, astray });
}

const BLANK: Filling = { answers: {}, media: {}, observation: null, isFinished: false };

type Change = (filling: Filling) => Filling;

export const answered =
  (answer: AnswerPayload): Change =>
  (filling) => ({ ...filling, answers: { ...filling.answers, [answer.pergunta_id]: answer } });

export const withMedia =
  (questionId: string, change: (digests: string[]) => string[]): Change =>
  (filling) => ({
    ...filling,
    media: { ...filling.media, [questionId]: change(filling.media[questionId] ?? []) },
  });

export class Page {
  certain = BLANK;
  private uncertain: Change[] = [];
  /** Whether the worker has discarded the execution, which the server had ended. */
  isGivenUp = false;

  constructor(
    readonly executionId: string,
    readonly form: FormSnapshot,
  ) {}

  get questions(): FormQuestion[] {
    return questionsOf(this.form);
  }

  get content(): string {
    return inOneWord(this.form, this.certain);
  }

  /** Whether nothing was entered that could be lost. */
  get isBlank(): boolean {
    return this.content === inOneWord(this.form, BLANK);
  }

  /** If a question was answered on the phone and in a browser, the server may hold either answer. */
  isHeldIn(server: Content, atDesk: Answers = {}): boolean {
    const { answers } = this.certain;
    const merged = { ...answers };
    for (const question of this.questions) {
      const { id } = question;
      const desks = atDesk[id];
      const isStored = isDeepStrictEqual(
        toAnswerCell(question, desks),
        toAnswerCell(question, server.answers[id]),
      );
      if (desks && (isStored || !(id in answers))) merged[id] = desks;
    }
    return inOneWord(this.form, server) === inOneWord(this.form, { ...this.certain, answers: merged });
  }

  /** Marks the change as interrupted while `act` runs, and as confirmed once that has succeeded. */
  async change(change: Change, act: () => Promise<unknown>): Promise<void> {
    this.uncertain.push(change);
    await act();
    this.uncertain = this.uncertain.filter((other) => other !== change);
    this.certain = change(this.certain);
  }

  /** Whether the phone shows all confirmed changes, and otherwise only interrupted ones. */
  agreesWith(shown: Filling): boolean {
    const isSame = (filling: Filling) =>
      filling.isFinished === shown.isFinished &&
      inOneWord(this.form, filling) === inOneWord(this.form, shown);
    const possible = [this.certain];
    for (const change of this.uncertain) possible.push(...possible.map(change));
    const found = possible.find(isSame);
    this.uncertain = [];
    this.certain = found ?? this.certain;
    return found !== undefined;
  }
}
