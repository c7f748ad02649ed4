/**
 * What a worker remembers of what they did, to be compared with what the phone shows and what the server holds. A
 * change that was cut off may have been stored or not; the next look at the phone tells, and nothing in between counts.
 */
import { cellOf } from '../../../standins/backend/field/cells';
import type { AnswerPayload } from '../../form/executionRecords';
import type { FormQuestion, FormSnapshot } from '../../form/formRecords';
import { canonicalJson } from '../../text/data/canonicalJson';

export interface Filling {
  answers: Record<string, AnswerPayload>;
  /** The digests of the photos, signatures and files of each question. */
  media: Record<string, string[]>;
  observation: string | null;
  isFinished: boolean;
}

export const EMPTY: Filling = { answers: {}, media: {}, observation: null, isFinished: false };

/** One word for all that is filled in, equal wherever the same is held. */
export function digestOfFilling(
  questions: readonly FormQuestion[],
  filling: Omit<Filling, 'isFinished'>,
): string {
  const rows = questions.flatMap((question) => {
    const cell = cellOf(question, filling.answers[question.id]);
    const media = [...(filling.media[question.id] ?? [])].sort();
    return cell.state === 'EMPTY' && media.length === 0 ? [] : [{ id: question.id, cell, media }];
  });
  rows.sort((a, b) => (a.id < b.id ? -1 : 1));
  return canonicalJson({ rows, observation: filling.observation });
}

export class Page {
  sure = EMPTY;
  private tried: Filling | null = null;
  /** The worker gave up what the server had taken away. */
  isGivenUp = false;
  form: FormSnapshot;

  constructor(
    readonly executionId: string,
    form: FormSnapshot,
  ) {
    this.form = form;
  }

  get questions(): FormQuestion[] {
    return this.form.secoes.flatMap(({ questions }) => questions);
  }

  get isTouched(): boolean {
    return this.sure !== EMPTY || this.tried !== null;
  }

  /** Notes the change before it is tried, and keeps it when it succeeds. */
  async change<Result>(change: Partial<Filling>, act: () => Promise<Result>): Promise<Result> {
    this.tried = { ...this.sure, ...change };
    const result = await act();
    this.sure = this.tried;
    this.tried = null;
    return result;
  }

  /** What the phone shows must be what was there before the change that was cut off, or after it. */
  compare(shown: Filling): string | null {
    const same = (filling: Filling) =>
      filling.isFinished === shown.isFinished &&
      digestOfFilling(this.questions, filling) === digestOfFilling(this.questions, shown);
    const { tried } = this;
    if (tried && same(tried)) this.sure = tried;
    else if (!same(this.sure)) {
      return [this.sure, tried, shown]
        .map((filling) => filling && `${filling.isFinished} ${digestOfFilling(this.questions, filling)}`)
        .join('\n');
    }
    this.tried = null;
    return null;
  }
}
