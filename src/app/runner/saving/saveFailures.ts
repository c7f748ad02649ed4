/** Messages about entries that could not be saved. They name the questions, as a form may have hundreds. */
import { normaliseError } from '../../../client/errors';
import { isVaultLockedError } from '../../../form/failureCodes';
import type { RunnerValidationIssue } from '../../../form/filling/answerIssues';
import type { FormQuestion } from '../../../form/records/formRecords';
import { errorCodeOf } from '../../../text/data/codedErrors';
import { FINAL_OBSERVATION, questionsIn, type RunnerState, signatureSaveKey } from '../state/runnerState';
import { isDraftUnsaved, isEmptyDraft } from '../state/unsavedDrafts';
import { formatFailure } from './formatFailure';
import { answerErrorReason, ExecutionOperationError, isTransientFailure } from './operationErrors';

type SaveState = Pick<RunnerState, 'sections' | 'saves'>;

/** Returns null if `failure` doesn't come from a save. */
export function saveFailureText(state: RunnerState, failure: unknown): string | null {
  const keys = [...listFailedSaves(state)].flatMap(([key, known]) => (known === failure ? key : []));
  return keys.length > 0 ? unsavedEntriesText(state, keys) : null;
}

/** Leaves out answers that are already saved, as the worker would look for a mistake in them. */
export const listFailedSaves = (state: RunnerState): [key: string, failure: unknown][] =>
  [...state.saves.failures].filter(([key]) => !isAnswerSaved(state, key));

export function isAnswerSaved(state: RunnerState, key: string): boolean {
  const draft = state.drafts[key];
  return draft !== undefined && !isDraftUnsaved(state, key) && (key in state.answers || isEmptyDraft(draft));
}

/** Phrases for one, two and more than two answers or signatures. */
const SAVE_NAMES = [
  { keyOf: (id: string) => id, one: 'a resposta de', two: 'as respostas de', many: 'respostas' },
  { keyOf: signatureSaveKey, one: 'a assinatura de', two: 'as assinaturas de', many: 'assinaturas' },
];
const asList = new Intl.ListFormat('pt-BR');

/** Shortens the title so that two of them fit on a phone's screen. */
const shortTitle = ({ titulo }: FormQuestion) =>
  titulo.length > 50 ? `“${titulo.slice(0, 48).trimEnd()}…”` : `“${titulo}”`;

const notSavedSentence = (names: string, reason: string) => `Não foi possível salvar ${names}: ${reason}`;

/** Names the saves that the server hasn't confirmed for a long time, but still may. */
export function unconfirmedSavesText(state: SaveState): string {
  const { failures, unconfirmed } = state.saves;
  const keys = [...unconfirmed].filter((key) => !failures.has(key));
  const tell = (names: string) => `O servidor ainda não confirmou ${names}.`;
  return keys.length > 0 ? unsavedEntriesText(state, keys, { tell, aside: 'O envio continua.' }) : '';
}

/**
 * Names the questions with unsaved entries, in one sentence for each reason. If more than two have the same reason, it
 * gives only their number, and their names follow after `aside`. `cause` replaces all reasons.
 */
export function unsavedEntriesText(
  { sections, saves }: SaveState,
  keys: readonly string[],
  { cause = '', aside = '', tell = notSavedSentence } = {},
): string {
  const isAwaitingResponse = (key: string) =>
    !saves.failures.has(key) && Object.keys(saves.running).length > 0;
  const reasonFor = (key: string) =>
    cause ||
    (isAwaitingResponse(key) ? 'O servidor ainda não respondeu.' : failureReason(saves.failures.get(key)));
  const sentences: string[] = [];
  const counted: string[] = [];
  for (const { keyOf, one, two, many } of SAVE_NAMES) {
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

/** Lists the answers that the worker has to correct. */
export function listRefusedAnswers({ sections, saves }: SaveState): RunnerValidationIssue[] {
  return questionsIn(sections)
    .filter(({ id }) => isValidationRefusal(saves.failures.get(id)))
    .map(({ id }) => ({ questionId: id, label: failureReason(saves.failures.get(id)) }));
}

/** Whether the worker has to change the answer, as it would be refused again. */
export function isValidationRefusal(failure: unknown): boolean {
  return failure instanceof ExecutionOperationError
    ? failure.api.status === 422
    : errorCodeOf(failure) === 'OFFLINE_PAYLOAD_UNSUPPORTED';
}

/**
 * Whether the server will never accept the answer, as when the execution is closed. Missing rights and executions that
 * are assigned to another user don't count, as both may change again.
 */
export function isPermanentRefusal(failure: unknown): boolean {
  const { status = 0 } = failure instanceof ExecutionOperationError ? failure.api : normaliseError(failure);
  return status >= 400 && ![401, 403, 404].includes(status) && !isTransientFailure(failure);
}

function failureReason(failure: unknown): string {
  if (failure === undefined) return 'Revise antes de sair.';
  if (isVaultLockedError(failure)) return 'Os dados locais estão bloqueados.';
  const reason =
    failure instanceof ExecutionOperationError ? answerErrorReason(failure.api) : formatFailure(failure);
  // a server that gives no reason has a problem itself
  return reason || 'O servidor está ocupado. A resposta será enviada assim que possível.';
}
