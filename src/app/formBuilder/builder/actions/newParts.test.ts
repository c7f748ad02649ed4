/*
 * Checks that a copied section gets distinct, rising positions for its questions and options.
 */
import { expect, test } from 'vitest';
import { option, question, section } from '../../../../form/testForm';
import { buildSectionCopy } from './newParts';

test('a copied section keeps the order of its questions, even if some have the same position', () => {
  const options = [option('a', { ordem: 0 }), option('b', { ordem: 0 }), option('c', { ordem: 7 })];
  const questions = [question('q1', { options, ordem: 3 }), question('q2', { ordem: 3 })];
  const copy = buildSectionCopy([section('s1', questions)], 's1');
  // Both questions had position 3, so the second moves to 4. Options at 0, 0 and 7 become 0, 1 and
  // 7.
  expect(copy.questions.map(({ values }) => [values.titulo, values.ordem])).toEqual([
    ['q1', 3],
    ['q2', 4],
  ]);
  expect(copy.questions[0]?.options.map(({ values }) => values.ordem)).toEqual([0, 1, 7]);
});
