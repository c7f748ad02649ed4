/** What could not be saved, in words: a form may have hundreds of answers, so each is called by its name. */
import { normaliseError } from '../../../client/errors';
import type { RunnerValidationIssue } from '../../../form/filling/answerIssues';
import { codeOf } from '../../../text/data/codedErrors';
import { FINAL_OBSERVATION, questionsIn, type RunnerState, signatureKey } from '../state/runnerState';
import { failureSentence } from './failureSentence';
import { answerReason, ExecutionOperationError, isPassing } from './operationErrors';

type Failed = Pick<RunnerState, 'sections' | 'saves'>;

/** Null for a failure that is none of a save. `cause` is for whoever knows it better than the failure does. */
export function saveFailureText(state: Failed, failure: unknown, cause = ''): string | null {
  const { failures } = state.saves;
  const key = [...failures.keys()].find((known) => failures.get(known) === failure);
  return key === undefined ? null : unsavedText(state, [key], cause);
}

/** How the saves of a question are called, one and several. */
const NAMES = [
  { keyOf: (id: string) => id, one: 'a resposta', several: 'as respostas' },
  { keyOf: signatureKey, one: 'a assinatura', several: 'as assinaturas' },
];
const asList = new Intl.ListFormat('pt-BR');

/** All by name, those with the same reason together. `cause` is for whoever knows it better than the failures do. */
export function unsavedText({ sections, saves }: Failed, keys: readonly string[], cause = ''): string {
  const isUnanswered = (key: string) => !saves.failures.has(key) && Object.keys(saves.running).length > 0;
  const reasonFor = (key: string) =>
    cause || (isUnanswered(key) ? 'O servidor ainda não respondeu.' : reasonOf(saves.failures.get(key)));
  const sentences: string[] = [];
  for (const { keyOf, one, several } of NAMES) {
    const titles = new Map<string, string[]>();
    for (const { id, titulo } of questionsIn(sections).filter((each) => keys.includes(keyOf(each.id)))) {
      const reason = reasonFor(keyOf(id));
      titles.set(reason, [...(titles.get(reason) ?? []), `“${titulo}”`]);
    }
    for (const [reason, known] of titles) {
      sentences.push(`${known.length > 1 ? several : one} de ${asList.format(known)}: ${reason}`);
    }
  }
  if (keys.includes(FINAL_OBSERVATION)) sentences.push(`a observação final: ${reasonFor(FINAL_OBSERVATION)}`);
  return sentences.map((sentence) => `Não foi possível salvar ${sentence}`).join(' ');
}

/** Those that the worker has to change. */
export function refusedAnswers({ sections, saves }: Failed): RunnerValidationIssue[] {
  return questionsIn(sections)
    .filter(({ id }) => isRefusal(saves.failures.get(id)))
    .map(({ id }) => ({ questionId: id, label: reasonOf(saves.failures.get(id)) }));
}

/** Sent again as it is, the answer would be refused again. */
export function isRefusal(failure: unknown): boolean {
  return failure instanceof ExecutionOperationError
    ? failure.api.status === 422
    : codeOf(failure) === 'OFFLINE_PAYLOAD_UNSUPPORTED';
}

/**
 * The server has looked at it and will never take it, as when the execution is over. Neither a missing right nor an
 * execution that somebody else has now is the last word.
 */
export function isRefusedForGood(failure: unknown): boolean {
  const { status = 0 } = failure instanceof ExecutionOperationError ? failure.api : normaliseError(failure);
  return status >= 400 && ![401, 403, 404].includes(status) && !isPassing(failure);
}

function reasonOf(failure: unknown): string {
  if (failure === undefined) return 'Revise antes de sair.';
  const reason =
    failure instanceof ExecutionOperationError ? answerReason(failure.api) : failureSentence(failure);
  // where the server explains nothing, it is in trouble itself
  return reason || 'O servidor está ocupado. A resposta será enviada assim que possível.';
}
