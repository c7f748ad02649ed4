import { describe, expect, it } from 'vitest';
import { isFormDirty, mergeEdits } from './edits';

describe('isFormDirty', () => {
  const photo = (text: string) => new File([text], 'foto.png', { lastModified: 5 });

  it.each([
    ['the order of keys and the kind of emptiness', { a: 1, b: undefined }, { b: null, a: 1 }, false],
    ['a key that appeared', { a: 1 }, { a: 1, b: null }, true],
    ['a field that was typed in and emptied again', { a: null }, { a: '' }, false],
    ['a number that is none', { a: Number.NaN }, { a: null }, false],
    ['a day and its text', new Date(0), '1970-01-01T00:00:00.000Z', false],
    ['the order of a list', [1, 2], [2, 1], true],
    ['the same file picked again', { foto: photo('a') }, { foto: photo('b') }, false],
    ['another file', { foto: photo('a') }, { foto: photo('ab') }, true],
  ])('%s', (_what, before, after, dirty) => {
    expect(isFormDirty(before, after)).toBe(dirty);
  });
});

it('lays what was edited here over what colleagues have made of the record meanwhile', () => {
  const before = { nome: 'Centro', bairro: 'Sé', people: [{ id: 'ana' }], ids: ['kept', 'taken', 'theirs'] };
  const now = { nome: 'Matriz', bairro: 'Sé', people: [{ id: 'bia' }], ids: ['kept', 'taken', 'given'] };
  const values = { nome: 'Centro', bairro: null, people: [], ids: ['kept', 'theirs', 'added'] };
  expect(mergeEdits<object>(now, before, values)).toEqual({
    nome: 'Matriz',
    bairro: null,
    people: [],
    ids: ['kept', 'given', 'added'],
  });
});
