/*
 * Follows answers in both directions: from what a user enters to the payload, and from a stored
 * answer back to the form fields. The table puts each entry through `isDraftAnswered` and
 * `buildAnswerPayload` together, because the two may differ on purpose, as for an unreadable
 * number. The last test covers how saved answers are merged into drafts that already exist.
 */
import { expect, it, test } from 'vitest';
import type { AnswerPayload } from '../records/executionRecords';
import type { QuestionTypeCode } from '../records/formRecords';
import { question, section } from '../testForm';
import type { AnswerDraft } from './answerDraft';
import { isDraftAnswered } from './draftContent';
import { buildAnswerPayload, draftFromAnswer, draftsFromSavedAnswers, emptyAnswerDraft } from './draftValues';

const draftOf = (entered: Partial<AnswerDraft>): AnswerDraft => ({ ...emptyAnswerDraft(), ...entered });

const picture = { name: 'foto.jpg', size: 1, type: 'image/jpeg' };
const photo = { id: 'upload', kind: 'FOTO' as const, file: picture };

/**
 * Each row holds the question type, the input, whether that counts as an answer, and the payload
 * without its question id. `0` and `false` are answers, although they are falsy. `1.234,5` counts
 * as answered but has the value null, so that validation can call it invalid rather than missing.
 * Blank text becomes an empty string, untouched text null. Files and signatures have no value in
 * the payload.
 */
const ENTRIES: [QuestionTypeCode, Partial<AnswerDraft>, boolean, Partial<AnswerPayload>][] = [
  ['TEXTO_CURTO', { text: ' ok ' }, true, { valor_texto: 'ok' }],
  ['TEXTO_CURTO', { text: '  ' }, false, { valor_texto: '' }],
  ['TEXTO_LONGO', {}, false, { valor_texto: null }],
  ['NUMERO', { number: ' 1,5 ' }, true, { valor_numero: 1.5 }],
  ['NUMERO', { number: '0' }, true, { valor_numero: 0 }],
  ['NUMERO', { number: ' - ' }, false, { valor_numero: null }],
  ['NUMERO', { number: '1.234,5' }, true, { valor_numero: null }],
  ['NOTA', {}, false, { valor_numero: null }],
  ['SIM_NAO', { boolean: 'false' }, true, { valor_booleano: false }],
  ['SIM_NAO', {}, false, { valor_booleano: null }],
  ['ESCOLHA_UNICA', { optionId: 'a' }, true, { opcao_id: 'a' }],
  ['LISTA_SUSPENSA', {}, false, { opcao_id: null }],
  ['MULTIPLA_ESCOLHA', { optionIds: ['b', 'a'] }, true, { opcao_ids: ['b', 'a'] }],
  ['MULTIPLA_ESCOLHA', {}, false, { opcao_ids: [] }],
  ['DATA', { date: '2025-03-05' }, true, { valor_data: '2025-03-05' }],
  ['HORA', {}, false, { valor_hora: null }],
  ['ARQUIVO', { files: [{ ...photo, kind: 'ARQUIVO' }] }, true, {}],
  ['ASSINATURA', {}, false, {}],
];

it.each(ENTRIES)('a %s question with the input %j is answered: %s', (type, entered, isAnswered, value) => {
  const asked = question('q', { tipo_pergunta_codigo: type });
  // No stored media are passed, so the signature is unanswered, while the picked file is enough
  // for the file question.
  expect(isDraftAnswered(asked, draftOf(entered))).toBe(isAnswered);
  expect(buildAnswerPayload(asked, draftOf(entered))).toEqual({ pergunta_id: 'q', ...value });
});

// Comments keep their outer spaces, unlike text answers, and an empty one is sent as null. Where
// comments aren't allowed, the key itself must be absent, even if the draft holds one.
test('sends a comment with an answer only if the question allows comments', () => {
  const photos = question('q', { tipo_pergunta_codigo: 'FOTO', permite_observacao: true });
  const draft = draftOf({ observation: ' perto da porta ' });
  expect(buildAnswerPayload(photos, draft)).toEqual({ pergunta_id: 'q', observacao: ' perto da porta ' });
  expect(buildAnswerPayload(photos, draftOf({}))).toEqual({ pergunta_id: 'q', observacao: null });
  expect(buildAnswerPayload(question('q'), draft)).not.toHaveProperty('observacao');
});

test('shows a stored answer in its form field as a user would type it, such as 3.5 as “3,5”', () => {
  const stored = {
    pergunta_id: 'q',
    valor_numero: 3.5,
    valor_booleano: false,
    opcoes: [{ id: 'a', descricao: 'A' }],
  };
  // The day must be taken as written: converted to local time west of Greenwich, this midnight in
  // UTC would become 4 March. Seconds are dropped, as the draft holds HH:MM.
  const times = { valor_data: '2025-03-05T00:00:00.000Z', valor_hora: '08:30:00' };
  expect(draftFromAnswer({ ...stored, ...times })).toEqual(
    draftOf({ number: '3,5', boolean: 'false', optionIds: ['a'], date: '2025-03-05', time: '08:30' }),
  );
});

test('shows a question’s default date in its field, but doesn’t treat it as a saved answer', () => {
  const date = question('date', { tipo_pergunta_codigo: 'DATA', valor_padrao: '2025-03-05' });
  // One draft has only a default date and an unsaved photo, the other a text that differs from the
  // saved answer.
  const drafts = {
    date: { ...emptyAnswerDraft(date), files: [photo] },
    text: draftOf({ text: 'typed since' }),
  };
  expect(drafts.date.date).toBe('2025-03-05');

  const saved = { text: { pergunta_id: 'text', valor_texto: 'saved' } };
  // The default date is cleared because no answer was saved for it, but the picked photo stays, as
  // it isn't part of the saved answers. The typed text gives way to the saved one.
  expect(draftsFromSavedAnswers([section('s', [date, question('text')])], saved, drafts)).toEqual({
    date: draftOf({ files: [photo] }),
    text: draftOf({ text: 'saved' }),
  });
});
