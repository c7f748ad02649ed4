/** What could not be saved, in words: a form may have hundreds of answers, so each is called by its name. */
import { normaliseError } from '../../../client/errors';
import { isVaultLockError } from '../../../form/failureCodes';
import type { RunnerValidationIssue } from '../../../form/filling/answerIssues';
import type { FormQuestion } from '../../../form/records/formRecords';
import { errorCodeOf } from '../../../text/data/codedErrors';
import { FINAL_OBSERVATION, questionsIn, type RunnerState, signatureKey } from '../state/runnerState';
import { isEmptyDraft, isUnsaved } from '../state/unsavedDrafts';
import { failureSentence } from './failureSentence';
import { answerReason, ExecutionOperationError, isTransientFailure } from './operationErrors';

type Failed = Pick<RunnerState, 'sections' | 'saves'>;

/** Null for a failure that is none of a save. */
export function saveFailureText(state: RunnerState, failure: unknown): string | null {
  const keys = [...failedSaves(state)].flatMap(([key, known]) => (known === failure ? key : []));
  return keys.length > 0 ? unsavedText(state, keys) : null;
}

/** Leaves out those that had nothing new to save: people would look for a mistake in an answer that is stored. */
export const failedSaves = (state: RunnerState): [key: string, failure: unknown][] =>
  [...state.saves.failures].filter(([key]) => !isStored(state, key));

export function isStored(state: RunnerState, key: string): boolean {
  const draft = state.drafts[key];
  return draft !== undefined && !isUnsaved(state, key) && (key in state.answers || isEmptyDraft(draft));
}

/** How the saves of a question are called: one, two, and more than are read at a glance. */
const NAMES = [
  { keyOf: (id: string) => id, one: 'a resposta de', two: 'as respostas de', many: 'respostas' },
  { keyOf: signatureKey, one: 'a assinatura de', two: 'as assinaturas de', many: 'assinaturas' },
];
const asList = new Intl.ListFormat('pt-BR');

/** Enough to find the question by, and short enough for two of them on a phone. */
const shortTitle = ({ titulo }: FormQuestion) =>
  titulo.length > 50 ? `“${titulo.slice(0, 48).trimEnd()}…”` : `“${titulo}”`;

const notSaved = (names: string, reason: string) => `Não foi possível salvar ${names}: ${reason}`;

/** What people have waited for long enough to want to know; it may be saved any moment. */
export function unconfirmedText(state: Failed): string {
  const { failures, unconfirmed } = state.saves;
  const keys = [...unconfirmed].filter((key) => !failures.has(key));
  const tell = (names: string) => `O servidor ainda não confirmou ${names}.`;
  return keys.length > 0 ? unsavedText(state, keys, { tell, aside: 'O envio continua.' }) : '';
}

/**
 * All by name, those with the same reason together; many are counted first. `cause` is for whoever knows it better than
 * the failures do, and `aside` for what must be read before a long list.
 */
export function unsavedText(
  { sections, saves }: Failed,
  keys: readonly string[],
  { cause = '', aside = '', tell = notSaved } = {},
): string {
  const isUnheard = (key: string) => !saves.failures.has(key) && Object.keys(saves.running).length > 0;
  const reasonFor = (key: string) =>
    cause || (isUnheard(key) ? 'O servidor ainda não respondeu.' : reasonOf(saves.failures.get(key)));
  const sentences: string[] = [];
  const counted: string[] = [];
  for (const { keyOf, one, two, many } of NAMES) {
    const titles = new Map<string, string[]>();
    for (const question of questionsIn(sections).filter(({ id }) => keys.includes(keyOf(id)))) {
      const reason = reasonFor(keyOf(question.id));
      titles.set(reason, [...(titles.get(reason) ?? []), shortTitle(question)]);
    }
    for (const [reason, known] of titles) {
      const isMany = known.length > 2;
      if (isMany) counted.push(...known);
      const named = `${known.length > 1 ? two : one} ${asList.format(known)}`;
      sentences.push(tell(isMany ? `${known.length} ${many}` : named, reason));
    }
  }
  if (keys.includes(FINAL_OBSERVATION)) {
    sentences.push(tell('a observação final', reasonFor(FINAL_OBSERVATION)));
  }
  const list = counted.length > 0 && `São elas: ${asList.format(counted)}.`;
  return [...sentences, aside, list].filter(Boolean).join(' ');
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
    : errorCodeOf(failure) === 'OFFLINE_PAYLOAD_UNSUPPORTED';
}

/**
 * The server has looked at it and will never take it, as when the execution is over. Neither a missing right nor an
 * execution that somebody else has now is the last word.
 */
export function isRefusedForGood(failure: unknown): boolean {
  const { status = 0 } = failure instanceof ExecutionOperationError ? failure.api : normaliseError(failure);
  return status >= 400 && ![401, 403, 404].includes(status) && !isTransientFailure(failure);
}

function reasonOf(failure: unknown): string {
  if (failure === undefined) return 'Revise antes de sair.';
  if (isVaultLockError(failure)) return 'Os dados locais estão bloqueados.';
  const reason =
    failure instanceof ExecutionOperationError ? answerReason(failure.api) : failureSentence(failure);
  // where the server explains nothing, it is in trouble itself
  return reason || 'O servidor está ocupado. A resposta será enviada assim que possível.';
}
