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
const offer = (...codes: string[]) => codes.map((codigo) => ({ codigo, descricao: `${codigo} do Portal` }));
const statuses = Object.keys(catalogue.groups.find(({ name }) => name === 'Execuções')?.labels ?? {}).filter(
  (code) => code.startsWith('EXECUCOES_VISUALIZAR_'),
);
const VIEW = 'EXECUCOES_VISUALIZAR';
const WHOLE_VIEW = [VIEW, ...statuses].sort();

describe('to see executions is to see all their statuses', () => {
  const allButOne = WHOLE_VIEW.filter((code) => code !== VIEW && !code.endsWith('_CANCELADAS'));

  it.each<[string, string[], string[]]>([
    ['the general code brings the seven', togglePermission([], VIEW), WHOLE_VIEW],
    ['and takes them away', togglePermission(WHOLE_VIEW, VIEW), []],
    ['without one status it goes', togglePermission(WHOLE_VIEW, `${VIEW}_CANCELADAS`), allButOne],
    ['with the last one it comes back', togglePermission(allButOne, `${VIEW}_CANCELADAS`), WHOLE_VIEW],
    ['a profile with the general code alone', getInitialPermissionSelection([VIEW]), WHOLE_VIEW],
    ['a profile with the seven alone', getInitialPermissionSelection(statuses), WHOLE_VIEW],
  ])('%s', (_, selection, expected) => expect(selection).toEqual(expected));
});

test('older codes are never chosen, and never lost', () => {
  const held = ['LOCAIS_CRIAR', 'PERFIS_GERENCIAR', 'EXECUCOES_ESCOPO_TODAS', 'GONE'];
  const selection = getInitialPermissionSelection(held, ['LOCAIS_CRIAR']);
  expect(selection).toEqual(['LOCAIS_CRIAR']);
  expect(getPermissionsToSave(selection, held)).toEqual([
    'EXECUCOES_ESCOPO_TODAS',
    'LOCAIS_CRIAR',
    'PERFIS_GERENCIAR',
  ]);
  expect(getPermissionsToSave([...selection, 'PERFIS_GERENCIAR'])).toEqual(['LOCAIS_CRIAR']);
});

test('what somebody else takes from a profile meanwhile is not given back', () => {
  const before = ['KEPT', 'TAKEN_BY_THEM', 'TAKEN_HERE'];
  const chosen = ['GIVEN_HERE', 'KEPT', 'TAKEN_BY_THEM'];
  expect(mergePermissions(['GIVEN_BY_THEM', 'KEPT', 'TAKEN_HERE'], before, chosen)).toEqual([
    'GIVEN_BY_THEM',
    'GIVEN_HERE',
    'KEPT',
  ]);
});

test('a group is taken as a whole, and left as a whole', () => {
  expect(togglePermissionGroup(['A', 'X'], ['A', 'B'])).toEqual(['A', 'B', 'X']);
  expect(togglePermissionGroup(['A', 'B', 'X'], ['A', 'B'])).toEqual(['X']);
});

test('what the catalogue doesn’t know joins its area, or comes last', () => {
  const offered = offer(
    'FOO_BAR',
    'PROCESSOS_X',
    'LOCAIS_NOVO',
    'LOCAIS_CRIAR',
    'PERFIS_GERENCIAR',
    'BI_VISUALIZAR',
  );
  expect(groupPermissions(catalogue, offered)).toEqual([
    { name: 'Alvos', codes: ['LOCAIS_CRIAR', 'LOCAIS_NOVO'] },
    { name: 'BI', codes: ['BI_VISUALIZAR'] },
    { name: 'Outras', codes: ['FOO_BAR'] },
    { name: 'Processos', codes: ['PROCESSOS_X'] },
  ]);
  const nameOf = createPermissionNameGetter(catalogue, offered);
  expect(['LOCAIS_CRIAR', 'FOO_BAR', 'ESCOPO_EQUIPE_TODAS', 'EXECUCOES_ESCOPO_TODAS'].map(nameOf)).toEqual([
    'Criar alvos',
    'FOO_BAR',
    'Escopo equipe todas',
    'As execuções do Portal',
  ]);
  const issue = { permission: 'X', missing: ['AO_MENOS_UM_STATUS_EXECUCOES', 'PERFIS_VISUALIZAR'] };
  expect(missingPermissionTexts(issue, nameOf)).toEqual([
    'Selecione pelo menos um status de Execuções.',
    'exige visualizar perfis operacionais',
  ]);
});

test('a Portal reads its own words', () => {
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

test('two areas of one name share a group, and neither loses a permission', () => {
  const execucao = { singular: 'Processo', plural: 'Processos' };
  const own = permissionCatalogue(toPortalWords({ ...DEFAULT_VOCABULARY, execucao }));
  expect(groupPermissions(own, offer('EXECUCOES_INICIAR', 'PROCESSOS_CRIAR'))).toEqual([
    { name: 'Processos', codes: ['PROCESSOS_CRIAR', 'EXECUCOES_INICIAR'] },
  ]);
});
