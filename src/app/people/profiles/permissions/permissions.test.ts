/*
 * Checks the rules for selecting, saving, grouping and naming permissions, without rendering the
 * dialog. The functions run against a real catalogue, built from the default vocabulary or from
 * one with replaced nouns, so the expected texts change with the catalogue's labels.
 */
import { describe, expect, it, test } from 'vitest';
import { toPortalWords } from '../../../core/vocabulary/portalWords';
import { DEFAULT_VOCABULARY } from '../../../core/vocabulary/vocabulary';
import { permissionCatalogue } from './permissionCatalogue';
import {
  getInitialPermissionSelection,
  getPermissionsToSave,
  mergePermissions,
  togglePermission,
  togglePermissionGroup,
} from './permissionSelection';
import { createPermissionNameGetter, groupPermissions, missingPermissionTexts } from './permissionTexts';

const catalogue = permissionCatalogue(toPortalWords(DEFAULT_VOCABULARY));
/**
 * The descriptions end in "do Portal" so that the tests of names can show that this mention is
 * removed.
 */
const offer = (...codes: string[]) => codes.map((codigo) => ({ codigo, descricao: `${codigo} do Portal` }));
/**
 * Taken from the catalogue, while the code under test uses `EXECUTION_VIEW_PERMISSIONS`. The cases
 * below therefore also fail if a status is added to only one of the two lists. The final
 * underscore keeps out the general permission itself.
 */
const statuses = Object.keys(catalogue.groups.find(({ name }) => name === 'Execuções')?.labels ?? {}).filter(
  (code) => code.startsWith('EXECUCOES_VISUALIZAR_'),
);
const VIEW = 'EXECUCOES_VISUALIZAR';
/**
 * Sorted because the selection functions return sorted codes and `toEqual` compares the order.
 */
const WHOLE_VIEW = [VIEW, ...statuses].sort();

describe('permission to view executions, and their statuses', () => {
  const allButOne = WHOLE_VIEW.filter((code) => code !== VIEW && !code.endsWith('_CANCELADAS'));

  it.each<[string, string[], string[]]>([
    ['selecting it selects all statuses', togglePermission([], VIEW), WHOLE_VIEW],
    ['removing it removes all statuses', togglePermission(WHOLE_VIEW, VIEW), []],
    ['removing one status removes it', togglePermission(WHOLE_VIEW, `${VIEW}_CANCELADAS`), allButOne],
    [
      'adding the last status selects it again',
      togglePermission(allButOne, `${VIEW}_CANCELADAS`),
      WHOLE_VIEW,
    ],
    ['a stored profile with it has all statuses', getInitialPermissionSelection([VIEW]), WHOLE_VIEW],
    ['a stored profile with all statuses has it', getInitialPermissionSelection(statuses), WHOLE_VIEW],
  ])('the permission to view executions includes every status: %s', (_, selection, expected) =>
    expect(selection).toEqual(expected),
  );
});

test('saving a profile keeps those of its permissions that can no longer be selected', () => {
  // One code of each kind: offered, legacy without a label, legacy with a label, and one that is
  // neither offered nor legacy.
  const held = ['LOCAIS_CRIAR', 'PERFIS_GERENCIAR', 'EXECUCOES_ESCOPO_TODAS', 'GONE'];
  const selection = getInitialPermissionSelection(held, ['LOCAIS_CRIAR']);
  expect(selection).toEqual(['LOCAIS_CRIAR']);
  // The two legacy codes return from `held`, although the selection lacks them. `GONE` is dropped,
  // as only legacy codes are carried over.
  expect(getPermissionsToSave(selection, held)).toEqual([
    'EXECUCOES_ESCOPO_TODAS',
    'LOCAIS_CRIAR',
    'PERFIS_GERENCIAR',
  ]);
  // Without `held`, a legacy code in the selection isn't saved: such codes can be kept but not
  // granted.
  expect(getPermissionsToSave([...selection, 'PERFIS_GERENCIAR'])).toEqual(['LOCAIS_CRIAR']);
});

test('saving a profile doesn’t restore a permission that a colleague has removed since', () => {
  const before = ['KEPT', 'TAKEN_BY_THEM', 'TAKEN_HERE'];
  const chosen = ['GIVEN_HERE', 'KEPT', 'TAKEN_BY_THEM'];
  // `TAKEN_BY_THEM` was in both `before` and `chosen`, so it is no change made here and stays
  // removed. `TAKEN_HERE` is still stored, but was deselected here and goes.
  expect(mergePermissions(['GIVEN_BY_THEM', 'KEPT', 'TAKEN_HERE'], before, chosen)).toEqual([
    'GIVEN_BY_THEM',
    'GIVEN_HERE',
    'KEPT',
  ]);
});

test('selects all permissions of a group, or removes them if all were selected', () => {
  expect(togglePermissionGroup(['A', 'X'], ['A', 'B'])).toEqual(['A', 'B', 'X']);
  expect(togglePermissionGroup(['A', 'B', 'X'], ['A', 'B'])).toEqual(['X']);
});

test('lists a permission unknown to this app version under its area, or under “Outras”', () => {
  const offered = offer(
    'FOO_BAR',
    'PROCESSOS_X',
    'LOCAIS_NOVO',
    'LOCAIS_CRIAR',
    'PERFIS_GERENCIAR',
    'BI_VISUALIZAR',
  );
  // Codes known to the catalogue come first, in its order; the rest follow in the order offered,
  // so "Outras" precedes "Processos". `LOCAIS_NOVO` joins the existing "Alvos", and the legacy
  // `PERFIS_GERENCIAR` is left out.
  expect(groupPermissions(catalogue, offered)).toEqual([
    { name: 'Alvos', codes: ['LOCAIS_CRIAR', 'LOCAIS_NOVO'] },
    { name: 'BI', codes: ['BI_VISUALIZAR'] },
    { name: 'Outras', codes: ['FOO_BAR'] },
    { name: 'Processos', codes: ['PROCESSOS_X'] },
  ]);
  const nameOf = createPermissionNameGetter(catalogue, offered);
  // One code for each source of a name: a group's label, the server's description, the code's own
  // words, and a legacy label.
  expect(['LOCAIS_CRIAR', 'FOO_BAR', 'ESCOPO_EQUIPE_TODAS', 'EXECUCOES_ESCOPO_TODAS'].map(nameOf)).toEqual([
    'Criar alvos',
    'FOO_BAR',
    'Escopo equipe todas',
    'As execuções do Portal',
  ]);
  const issue = { permission: 'X', missing: ['AO_MENOS_UM_STATUS_EXECUCOES', 'PERFIS_VISUALIZAR'] };
  // The first code stands for a condition and has its own sentence; the second is a real
  // permission, whose name is put after "exige".
  expect(missingPermissionTexts(issue, nameOf)).toEqual([
    'Selecione pelo menos um status de Execuções.',
    'exige visualizar perfis operacionais',
  ]);
});

test('names permissions in the Portal’s own words', () => {
  // Both nouns are masculine, unlike "execuções", so the article has to change as well.
  const alvo = { singular: 'Ponto de Venda', plural: 'Pontos de Venda' };
  const execucao = { singular: 'Chamado', plural: 'Chamados' };
  const own = permissionCatalogue(toPortalWords({ ...DEFAULT_VOCABULARY, alvo, execucao }));
  const nameOf = createPermissionNameGetter(own, []);
  expect(own.groups.map(({ name }) => name)).toContain('Pontos de venda');
  expect(['LOCAIS_CRIAR', 'EXECUCOES_ESCOPO_TODAS'].map(nameOf)).toEqual([
    'Criar pontos de venda',
    'Os chamados do Portal',
  ]);
});

test('lists the permissions of two areas together if the Portal uses the same word for both', () => {
  const execucao = { singular: 'Processo', plural: 'Processos' };
  const own = permissionCatalogue(toPortalWords({ ...DEFAULT_VOCABULARY, execucao }));
  // The catalogue's order decides, not the order offered.
  expect(groupPermissions(own, offer('EXECUCOES_INICIAR', 'PROCESSOS_CRIAR'))).toEqual([
    { name: 'Processos', codes: ['PROCESSOS_CRIAR', 'EXECUCOES_INICIAR'] },
  ]);
});
