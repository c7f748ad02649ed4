/** Counts the questions of a form that are answered, confirmed by the server, and still being sent. */
import type { FormSection } from '../records/formRecords';
import type { StoredMedia } from './draftContent';
import { findLatestOperationOfEachQuestion } from './questionOperations';
import {
  computeQuestionProgress,
  type ProgressAnswer,
  type ProgressOperation,
  type QuestionProgress,
} from './questionProgress';

export interface RunnerProgress {
  answered: number;
  confirmed: number;
  pending: number;
  conflicts: number;
  unsaved: number;
  total: number;
  /** 100 only when every question is confirmed. */
  percent: number;
  /** True until the phone has listed what it still has to send. Nothing counts as confirmed before that. */
  verifying: boolean;
  byQuestion: Readonly<Record<string, QuestionProgress>>;
}

interface FilledForm {
  answers: Readonly<Record<string, ProgressAnswer>>;
  operations: readonly ProgressOperation[];
  unsaved: ReadonlySet<string>;
  mediaOf: (questionId: string) => StoredMedia;
  /** Questions with photos or files that are still to be uploaded. */
  queued?: ReadonlySet<string>;
  /** Whether the phone has listed what it still has to send. */
  verified?: boolean;
}

/** Expects only visible sections and questions. */
export function computeRunnerProgress(sections: readonly FormSection[], filled: FilledForm): RunnerProgress {
  const { answers, operations, unsaved, mediaOf, queued, verified = true } = filled;
  const latest = findLatestOperationOfEachQuestion(operations);
  const byQuestion: Record<string, QuestionProgress> = {};
  for (const question of sections.flatMap((section) => section.questions)) {
    const { id } = question;
    byQuestion[id] = computeQuestionProgress(question, {
      answer: answers[id],
      operation: latest.get(id),
      media: mediaOf(id),
      isUnsaved: unsaved.has(id),
      isQueued: queued?.has(id) ?? false,
      isVerified: verified,
    });
  }

  const all = Object.values(byQuestion);
  const count = (flag: keyof QuestionProgress) => all.filter((progress) => progress[flag]).length;
  const confirmed = count('confirmed');
  return {
    answered: count('stored'),
    confirmed,
    pending: count('pending'),
    conflicts: count('conflict'),
    unsaved: count('unsaved'),
    total: all.length,
    percent: percentConfirmed(confirmed, all.length),
    verifying: !verified,
    byQuestion,
  };
}

function percentConfirmed(confirmed: number, total: number): number {
  if (total === 0) return 0;
  return confirmed === total ? 100 : Math.min(99, Math.round((confirmed / total) * 100));
}
