import { expect, test } from 'vitest';
import { movedReason, reasonErrors, reasonToEdit, reasonToSend } from './reviewReasons';

test('a reason moves past its neighbour, and no further than the ends', () => {
  expect(movedReason(['a', 'b', 'c'], 'b', -1)).toEqual(['b', 'a', 'c']);
  expect(movedReason(['a', 'b', 'c'], 'b', 1)).toEqual(['a', 'c', 'b']);
  expect(movedReason(['a', 'b', 'c'], 'a', -1)).toBeNull();
  expect(movedReason(['a', 'b', 'c'], 'c', 1)).toBeNull();
});

test('a reason needs a code, a name and a decision that it is for', () => {
  const empty = { ...reasonToEdit(null), permite_reprovacao: false, permite_solicitar_correcao: false };
  expect(Object.keys(reasonErrors(empty))).toEqual(['codigo', 'nome', 'permite_aprovacao']);
  const entered = { ...reasonToEdit(null), codigo: ' foto ilegível ', nome: ' Foto ', descricao: ' ' };
  expect(reasonErrors(entered)).toEqual({});
  expect(reasonToSend(entered)).toMatchObject({ codigo: 'FOTO ILEGÍVEL', nome: 'Foto', descricao: null });
});
