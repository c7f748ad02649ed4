import type { OfflineCreatedExecution } from './creationRecords';

type Refused = Pick<OfflineCreatedExecution, 'errorMessage' | 'refusedStep' | 'refusedAnswers'>;

/** What the server refuses of an execution that was created here, and why, a line each; empty when it takes all. */
export function refusalText({ errorMessage, refusedStep, refusedAnswers = [] }: Refused): string {
  const answers = refusedAnswers.map(({ title, sentence }) => `“${title}”: ${sentence}`);
  // the sentence on an answer stands beside its question
  const isNamed = refusedStep === 'answers' && refusedAnswers.some(({ isFinal }) => !isFinal);
  return [isNamed ? null : errorMessage, ...answers].filter(Boolean).join('\n');
}
