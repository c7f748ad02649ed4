/** What could not be saved, in words: a form may have hundreds of answers, so each is called by its name. */
import type { RunnerValidationIssue } from '../../../form/filling/answerIssues';
import { codeOf } from '../../../text/data/codedErrors';
import { FINAL_OBSERVATION, questionsIn, type RunnerState, signatureKey } from '../state/runnerState';
import { failureSentence } from './failureSentence';
import { answerReason, ExecutionOperationError } from './operationErrors';

type Failed = Pick<RunnerState, 'sections' | 'saves'>;

/** Null for a failure that is none of a save. `cause` is for whoever knows it better than the failure does. */
export function saveFailureText({ sections, saves }: Failed, failure: unknown, cause = ''): string | null {
  const key = [...saves.failures.keys()].find((known) => saves.failures.get(known) === failure);
  if (key === undefined) return null;
  const question = questionsIn(sections).find(({ id }) => key === id || key === signatureKey(id));
  const kind = key === question?.id ? 'a resposta' : 'a assinatura';
  const name = key === FINAL_OBSERVATION ? 'a observação final' : `${kind} de “${question?.titulo}”`;
  // where the server explains nothing, it is in trouble itself
  const reason =
    cause || reasonOf(failure) || 'O servidor está ocupado. A resposta será enviada assim que possível.';
  return `Não foi possível salvar ${name}: ${reason}`;
}

/** Those that the worker has to change: sent again as they are, they would be refused again. */
export function refusedAnswers({ sections, saves }: Failed): RunnerValidationIssue[] {
  return questionsIn(sections)
    .filter(({ id }) => isRefusal(saves.failures.get(id)))
    .map(({ id }) => ({ questionId: id, label: reasonOf(saves.failures.get(id)) }));
}

function isRefusal(failure: unknown): boolean {
  return failure instanceof ExecutionOperationError
    ? failure.api.status === 422
    : codeOf(failure) === 'OFFLINE_PAYLOAD_UNSUPPORTED';
}

const reasonOf = (failure: unknown) =>
  failure instanceof ExecutionOperationError ? answerReason(failure.api) : failureSentence(failure);
