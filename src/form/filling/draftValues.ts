/** Converts stored answers to drafts, and drafts to the answers that are saved. */
import { parseTypedNumber } from '../../text/numbers';
import { dateOnlyKey } from '../../text/time/dates';
import { type StoredAnswer, selectedOptionIds } from '../answers';
import { type AnswerValueField, answerKindOf, answerValueFieldOf } from '../questionTypes';
import type { AnswerPayload } from '../records/executionRecords';
import type { FormQuestion, FormSection } from '../records/formRecords';
import type { AnswerDraft } from './answerDraft';

/** Suggests the default date if `question` asks for a date. */
export function emptyAnswerDraft(question?: FormQuestion): AnswerDraft {
  const isDate = question && answerKindOf(question) === 'date';
  return {
    text: '',
    number: '',
    boolean: '',
    optionId: '',
    optionIds: [],
    date: isDate ? dateOnlyKey(question.valor_padrao) : '',
    time: '',
    observation: '',
    files: [],
  };
}

/**
 * Missing values become empty strings, so a form field gets text to show. The `??` operator
 * replaces just null and undefined, so a stored 0 stays "0". A number gets a decimal comma, 2.5
 * becoming "2,5", and a time keeps its first five characters, "08:30:00" becoming "08:30".
 */
export function draftFromAnswer(answer: StoredAnswer): AnswerDraft {
  return {
    text: answer.valor_texto ?? '',
    number: String(answer.valor_numero ?? '').replace('.', ','),
    boolean: answer.valor_booleano == null ? '' : answer.valor_booleano ? 'true' : 'false',
    optionId: answer.opcao_id ?? '',
    optionIds: selectedOptionIds(answer),
    date: dateOnlyKey(answer.valor_data),
    time: (answer.valor_hora ?? '').slice(0, 5),
    observation: answer.observacao ?? '',
    files: [],
  };
}

/**
 * Returns the drafts to validate when the worker finishes. A suggested date counts only if it was saved, but new files
 * always count.
 */
export function draftsFromSavedAnswers(
  sections: readonly FormSection[],
  answers: Readonly<Record<string, StoredAnswer>>,
  drafts: Readonly<Record<string, AnswerDraft>>,
): Record<string, AnswerDraft> {
  return Object.fromEntries(
    sections
      .flatMap((section) => section.questions)
      .map(({ id }) => {
        const answer = answers[id];
        // Called without the question, so the date stays empty even where the question has a
        // default date.
        const saved = answer ? draftFromAnswer(answer) : emptyAnswerDraft();
        // The unsaved draft contributes nothing but its files; text typed but not saved is left
        // out.
        return [id, { ...saved, files: drafts[id]?.files ?? [] }];
      }),
  );
}

/**
 * The mapped type makes the compiler demand a converter for each value field. An empty input is
 * sent as null, except that an empty multiple choice is sent as an empty array.
 */
const TO_SAVED_VALUE: { [Field in AnswerValueField]: (draft: AnswerDraft) => AnswerPayload[Field] } = {
  valor_texto: ({ text }) => (text === '' ? null : text.trim()),
  valor_numero: ({ number }) => {
    const value = parseTypedNumber(number);
    // Zero is finite and therefore kept, while NaN becomes null.
    return Number.isFinite(value) ? value : null;
  },
  // Three states: unanswered is null, which stays distinct from an answered false.
  valor_booleano: ({ boolean }) => (boolean === '' ? null : boolean === 'true'),
  valor_data: ({ date }) => date || null,
  valor_hora: ({ time }) => time || null,
  opcao_id: ({ optionId }) => optionId || null,
  opcao_ids: ({ optionIds }) => optionIds,
};

/** Without photos, files and signatures, which are uploaded separately. */
export function buildAnswerPayload(question: FormQuestion, draft: AnswerDraft): AnswerPayload {
  const field = answerValueFieldOf(question);
  // Spreading undefined or false adds no key, so a question without a value field, or without
  // observations, omits that key instead of sending null.
  return {
    pergunta_id: question.id,
    ...(field && { [field]: TO_SAVED_VALUE[field](draft) }),
    ...(question.permite_observacao && { observacao: draft.observation || null }),
  };
}
