/*
 * Checks the three-way merge of visibility choices with edits by two users at once.
 */
import { expect, it } from 'vitest';
import { mergeVisibilityChoices, type VisibilityChoice } from './visibilityChoice';

it('saving who may see a form keeps the teams and users that a colleague has added since', () => {
  const start: VisibilityChoice = {
    visibilidade_tipo: 'TODOS',
    equipe_ids: ['norte'],
    usuario_ids: ['ana', 'beto'],
  };
  const choice: VisibilityChoice = {
    ...start,
    visibilidade_tipo: 'USUARIOS_ESPECIFICOS',
    usuario_ids: ['ana', 'davi'],
  };
  const newest: VisibilityChoice = { ...start, equipe_ids: ['sul'], usuario_ids: ['ana', 'beto', 'carla'] };
  // The user removed beto and added davi, so carla stays. They left the teams alone, so the newest
  // list, sul, wins over norte.
  expect(mergeVisibilityChoices(newest, start, choice)).toEqual({
    visibilidade_tipo: 'USUARIOS_ESPECIFICOS',
    equipe_ids: ['sul'],
    usuario_ids: ['ana', 'carla', 'davi'],
  });
});
