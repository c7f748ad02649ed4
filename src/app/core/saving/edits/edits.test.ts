/*
 * Checks how form values are compared by meaning, and how a user's edits are merged into a record
 * that has changed meanwhile.
 */
import { describe, expect, it } from 'vitest';
import { isFormDirty, mergeEdits } from './edits';

describe('isFormDirty', () => {
  // A fixed `lastModified` leaves only the size to differ. Contents aren't compared, so `a` and
  // `b`, with one byte each, count as the same file, while `ab` has two.
  const photo = (text: string) => new File([text], 'foto.png', { lastModified: 5 });

  it.each([
    [
      'another order of keys and another kind of empty value',
      { a: 1, b: undefined },
      { b: null, a: 1 },
      false,
    ],
    ['an additional key', { a: 1 }, { a: 1, b: null }, true],
    ['a field that was filled and emptied again', { a: null }, { a: '' }, false],
    ['a value that isn’t a number instead of none', { a: Number.NaN }, { a: null }, false],
    ['a date as text instead of an object', new Date(0), '1970-01-01T00:00:00.000Z', false],
    ['another order of a list', [1, 2], [2, 1], true],
    ['the same file, selected again', { foto: photo('a') }, { foto: photo('b') }, false],
    ['another file', { foto: photo('a') }, { foto: photo('ab') }, true],
  ])('a change of a form (%s) counts as an unsaved edit (expected: $3)', (_what, before, after, dirty) => {
    expect(isFormDirty(before, after)).toBe(dirty);
  });
});

it('merges the user’s edits with the changes that colleagues have made to the record since', () => {
  const before = { nome: 'Centro', bairro: 'Sé', people: [{ id: 'ana' }], ids: ['kept', 'taken', 'theirs'] };
  const now = { nome: 'Matriz', bairro: 'Sé', people: [{ id: 'bia' }], ids: ['kept', 'taken', 'given'] };
  const values = { nome: 'Centro', bairro: null, people: [], ids: ['kept', 'theirs', 'added'] };
  // The untouched `nome` follows the colleague. `people` holds objects, so the edited list
  // replaces it whole. `ids` holds only texts and is merged by choice: `taken` goes because the
  // user removed it, `theirs` stays away because a colleague did, and `given` and `added` both
  // remain.
  expect(mergeEdits<object>(now, before, values)).toEqual({
    nome: 'Matriz',
    bairro: null,
    people: [],
    ids: ['kept', 'given', 'added'],
  });
});
