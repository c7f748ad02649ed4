/*
 * Checks the score estimate, the progress count and the search for issues against small forms
 * built with test helpers. Both tests pass drafts through `getVisibleForm` first, as the preview
 * does, so that the rules are applied to the same answers that are counted. The second one also
 * runs events through the reducer, each step building on the state before.
 */
import { expect, test } from 'vitest';
import { emptyAnswerDraft } from '../../../form/filling/draftValues';
import { choice, option, question, rule, section } from '../../../form/testForm';
import { getVisibleForm } from '../../runner/state/visibleForm';
import {
  estimateFormScore,
  findPreviewIssues,
  INITIAL_PREVIEW_STATE,
  previewProgress,
  previewReducer,
} from './previewReducer';

/**
 * Answering "yes" earns 2.5 points before weights.
 */
const scored = { pontua: true, options: [option('yes', { pontuacao: 2.5 }), option('no')] };

test('the score in a form’s preview includes answers that a rule has hidden', () => {
  const sections = [
    section(
      's',
      [choice('a', [rule('OCULTAR_PERGUNTA', 'b')], { ...scored, peso: 2 }), choice('b', [], scored)],
      {
        peso: 3,
      },
    ),
    section('weightless', [choice('c', [], { ...scored, peso: 0 })], { peso: 0 }),
  ];
  const drafts = Object.fromEntries(
    ['a', 'b', 'c'].map((id) => [id, { ...emptyAnswerDraft(), optionId: 'yes' }]),
  );
  const filling = getVisibleForm({ sections, drafts });
  expect(filling.rules.hiddenQuestions).toEqual(new Set(['b']));
  // Question a gives 2.5 × 2 × 3 = 15, and the hidden b gives 2.5 × 1 × 3 = 7.5. In the last
  // section both weights are 0 and count as 1, which leaves 2.5.
  expect(estimateFormScore(sections, filling, { ...INITIAL_PREVIEW_STATE, drafts })).toBe(15 + 7.5 + 2.5);
});

test('a form’s preview counts a default date as an answer only after the user has accepted it', () => {
  const asked = { obrigatoria: true };
  const signature = question('signature', { ...asked, tipo_pergunta_codigo: 'ASSINATURA' });
  const photo = question('photo', { ...asked, tipo_pergunta_codigo: 'FOTO' });
  const date = question('date', { ...asked, tipo_pergunta_codigo: 'DATA', valor_padrao: '2026-05-04' });
  const sections = [section('s', [signature, photo, date])];
  const file = new File(['x'], 'x.png');
  // Returns the number of answered questions, followed by the ids of those with an issue.
  const missing = (state = INITIAL_PREVIEW_STATE) => {
    const filling = getVisibleForm({ sections, drafts: state.drafts });
    const { answered } = previewProgress(filling, state);
    return [answered, ...findPreviewIssues(sections, filling, state).map(({ questionId }) => questionId)];
  };
  expect(missing()).toEqual([0, 'signature', 'photo', 'date']);
  let state = previewReducer(INITIAL_PREVIEW_STATE, { type: 'signed', question: signature, image: file });
  state = previewReducer(state, {
    type: 'entered',
    question: photo,
    changes: () => ({ files: [{ id: 'f', kind: 'FOTO', file }] }),
  });
  expect(missing(state)).toEqual([2, 'date']);
  // Empty changes stand for accepting the suggested date: the reducer stores the draft that was
  // prefilled with it.
  state = previewReducer(state, { type: 'entered', question: date, changes: () => ({}) });
  expect(missing(state)).toEqual([3]);
  // A null image takes the signature away, so the count falls from 3 to 2 and the issue returns.
  expect(missing(previewReducer(state, { type: 'signed', question: signature, image: null }))).toEqual([
    2,
    'signature',
  ]);
});
