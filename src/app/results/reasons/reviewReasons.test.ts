/*
 * Checks the pure helpers of the reason list and its form: the swap in moveReason, then the path
 * of form values through toReasonFormValues, validateReason and toReasonRequest.
 */
import { expect, test } from 'vitest';
import { moveReason, toReasonFormValues, toReasonRequest, validateReason } from './reviewReasons';

test('moves a review reason up or down by one, but not beyond the ends of the list', () => {
  expect(moveReason(['a', 'b', 'c'], 'b', -1)).toEqual(['b', 'a', 'c']);
  expect(moveReason(['a', 'b', 'c'], 'b', 1)).toEqual(['a', 'c', 'b']);
  expect(moveReason(['a', 'b', 'c'], 'a', -1)).toBeNull();
  expect(moveReason(['a', 'b', 'c'], 'c', 1)).toBeNull();
});

test('requires a code, a name and at least one decision for a review reason', () => {
  // A new reason permits rejection and correction, so both are switched off to reach the decision
  // error. Comparing the keys as an array also pins their order.
  const empty = { ...toReasonFormValues(null), permite_reprovacao: false, permite_solicitar_correcao: false };
  expect(Object.keys(validateReason(empty))).toEqual(['codigo', 'nome', 'permite_aprovacao']);
  const entered = { ...toReasonFormValues(null), codigo: ' foto ilegível ', nome: ' Foto ', descricao: ' ' };
  expect(validateReason(entered)).toEqual({});
  expect(toReasonRequest(entered)).toMatchObject({ codigo: 'FOTO ILEGÍVEL', nome: 'Foto', descricao: null });
});
