import { expect, test } from 'vitest';
import { moveReason, toReasonFormValues, toReasonRequest, validateReason } from './reviewReasons';

test('a reason moves past its neighbour, and no further than the ends', () => {
  expect(moveReason(['a', 'b', 'c'], 'b', -1)).toEqual(['b', 'a', 'c']);
  expect(moveReason(['a', 'b', 'c'], 'b', 1)).toEqual(['a', 'c', 'b']);
  expect(moveReason(['a', 'b', 'c'], 'a', -1)).toBeNull();
  expect(moveReason(['a', 'b', 'c'], 'c', 1)).toBeNull();
});

test('a reason needs a code, a name and a decision that it is for', () => {
  const empty = { ...toReasonFormValues(null), permite_reprovacao: false, permite_solicitar_correcao: false };
  expect(Object.keys(validateReason(empty))).toEqual(['codigo', 'nome', 'permite_aprovacao']);
  const entered = { ...toReasonFormValues(null), codigo: ' foto ilegível ', nome: ' Foto ', descricao: ' ' };
  expect(validateReason(entered)).toEqual({});
  expect(toReasonRequest(entered)).toMatchObject({ codigo: 'FOTO ILEGÍVEL', nome: 'Foto', descricao: null });
});
