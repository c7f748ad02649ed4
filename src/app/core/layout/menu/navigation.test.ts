/*
 * Checks which pages the side menu and the bottom navigation offer a user, and which entry they
 * highlight. Each test builds access rights from permission codes, passes them to the menu
 * functions and compares the visible labels or paths. The expected arrays also fix the order of
 * groups and entries, so moving a page in the menu can fail these tests.
 */
import { expect, test } from 'vitest';
import { portalVocabulary } from '../../../../client/records/portal';
import { sampleSession } from '../../../../client/testBrowser';
import { parse } from '../../../../text/data/schema';
import { type Access, accessRightsOf } from '../../session/access/access';
import { DEFAULT_VOCABULARY } from '../../vocabulary/vocabulary';
import { bottomNavItems, bottomNavSelection, bottomNavTarget } from './bottomNavigation';
import { listMenuGroups, selectedMenuPath } from './navigation';

/**
 * Replaces only the permissions and global roles of the sample user, then derives the rights with
 * `accessRightsOf`, so the tests cover the step from codes to rights as well.
 */
const personWith = (permissoes: string[], papeis_globais: string[] = []) =>
  accessRightsOf(sampleSession({ user: { ...sampleSession().user, permissoes, papeis_globais } }));

/**
 * Flattens each group to its caption followed by its labels, such as `['Administração',
 * 'Auditoria', 'Plataforma']`. A group without a heading starts with `null` on a wide screen.
 */
const labels = (auth: Access, isWide = true, words = DEFAULT_VOCABULARY) =>
  listMenuGroups(auth, words, isWide).map(({ caption, entries }) => [
    caption,
    ...entries.map(({ label }) => label),
  ]);

test('the menu shows users with a global role only pages of the platform, none of a Portal', () => {
  expect(labels(personWith([], ['PROPRIETARIO']))).toEqual([
    ['Administração', 'Auditoria', 'Plataforma', 'Usuários Globais'],
  ]);
  expect(labels(personWith([], ['SUPORTE']))).toEqual([['Administração', 'Auditoria', 'Usuários Globais']]);
});

test('a user with the permission “*” sees all pages in the menu except the Portal’s sessions', () => {
  // Counts the labels of each group instead of naming them, as the table of single permissions
  // below covers the names.
  const everything = labels(personWith(['*']));
  expect(everything.map(([caption, ...entries]) => [caption, entries.length])).toEqual([
    [null, 11],
    ['Configurações', 2],
  ]);
  // The sessions page needs its own permission beside “*”. Its heading is missing from the groups
  // above because `listMenuGroups` drops groups without entries.
  expect(labels(personWith(['*', 'SESSOES_GERENCIAR']))).toContainEqual(['Segurança', 'Sessões do Portal']);
});

test.each([
  ['ATIVIDADES_VISUALIZAR', 'Meu Trabalho'],
  ['DASHBOARD_VISUALIZAR', 'Dashboard'],
  ['EQUIPES_VINCULAR_USUARIOS', 'Estrutura'],
  ['LOCAIS_IMPORTAR', 'Alvos'],
  ['TIPOS_LOCAIS_CRIAR', 'Classificações'],
  ['FORMULARIOS_AUTOMACOES_GERENCIAR', 'Formulários'],
  ['EXECUCOES_CRIAR_LOTE', 'Execuções'],
  ['REVISOES_REATRIBUIR', 'Revisões'],
  ['USUARIOS_INATIVAR', 'Usuários'],
  ['BI_VISUALIZAR', 'BI'],
  ['PERFIS_ATRIBUIR', 'Perfis'],
  ['NOMENCLATURAS_GERENCIAR', 'Personalização'],
  ['PORTAL_IDENTIDADE_VISUAL_GERENCIAR', 'Identidade visual'],
  ['REVISOES_MOTIVOS_GERENCIAR', 'Motivos de revisão'],
  ['POLITICAS_SEGURANCA_GERENCIAR', 'Políticas de segurança'],
  ['SESSOES_GERENCIAR', 'Sessões do Portal'],
  ['AUDITORIA_VISUALIZAR', 'Auditoria'],
])('the menu shows a user who has only the permission %s only the page “%s”', (permission, page) => {
  // Leaves out the caption. `[[page]]` requires exactly one group with exactly one page, so a
  // permission that opens a second page by mistake fails here.
  expect(labels(personWith([permission])).map(([, ...pages]) => pages)).toEqual([[page]]);
});

test('the menu uses the Portal’s own words, or the default if a word is empty', () => {
  const words = parse(portalVocabulary, { alvo: { plural: 'Lojas' }, execucao: { plural: '' } });
  const person = personWith(['LOCAIS_VISUALIZAR', 'EXECUCOES_VISUALIZAR']);
  expect(labels(person, true, words)).toEqual([[null, 'Lojas', 'Execuções']]);
});

// The first worker's pages are all in the bottom navigation, so no group remains and the menu is
// empty. The second keeps “Execuções”, because a worker's bottom navigation leads to the routine
// and not to the list of all executions. On a narrow screen, the group without a heading gets the
// caption “Web Administrativa”.
test.each([
  ['a worker', ['ATIVIDADES_VISUALIZAR', 'LOCAIS_VISUALIZAR'], []],
  [
    'a worker who also administers executions',
    ['ATIVIDADES_VISUALIZAR', 'EXECUCOES_VISUALIZAR', 'REVISOES_FINALIZAR', 'USUARIOS_CRIAR'],
    [['Web Administrativa', 'Execuções', 'Usuários']],
  ],
])('on a narrow screen, the menu omits the pages of the bottom navigation (%s)', (_, permissions, menu) => {
  expect(labels(personWith(permissions), false)).toEqual(menu);
});

// `/execucoes/revisoes/12` lies below both `/execucoes` and `/execucoes/revisoes`, and the longer
// path wins. `/execucoesx` matches neither, as a prefix counts only when a slash follows it. The
// platform's page has no entry in this user's menu, so nothing is highlighted.
test.each([
  ['/execucoes/revisoes/12', '/execucoes/revisoes'],
  ['/execucoes/12', '/execucoes'],
  ['/plataforma/identidades-globais', undefined],
  ['/execucoesx', undefined],
])('on the page %s, the menu highlights the entry %s', (page, entry) => {
  expect(selectedMenuPath(listMenuGroups(personWith(['*']), DEFAULT_VOCABULARY, true), page)).toBe(entry);
});

test('the bottom navigation opens the routine for workers, and the list of all executions for others', () => {
  const paths = (...codes: string[]) =>
    bottomNavItems(personWith(codes), DEFAULT_VOCABULARY).map(({ path }) => path);
  expect(paths('ATIVIDADES_VISUALIZAR', 'REVISOES_FINALIZAR')).toEqual([
    '/minha-rotina?tab=execucoes',
    '/minha-rotina?tab=revisoes',
  ]);
  expect(paths('EXECUCOES_VISUALIZAR', 'REVISOES_FINALIZAR', 'LOCAIS_CRIAR')).toEqual([
    '/execucoes',
    '/execucoes/revisoes',
    '/alvos',
  ]);
});

// The `tab` in the query matters on the routine, where a missing one means executions. Elsewhere
// the path decides, and `null` highlights nothing.
test.each([
  ['/minha-rotina', '?view=mapa&tab=revisoes', 'revisoes'],
  ['/minha-rotina', '', 'execucoes'],
  ['/fila-de-envio', '', 'execucoes'],
  ['/execucoes/revisoes/7', '', 'revisoes'],
  ['/execucoes/7', '', 'execucoes'],
  ['/alvos/7', '', 'alvos'],
  ['/meu-perfil/dados', '', null],
])('on the page %s%s, the bottom navigation highlights the entry %s', (path, query, selected) => {
  expect(bottomNavSelection(path, query)).toBe(selected);
});

test('the routine still shows its map after the user has switched from executions to reviews', () => {
  const revisoes = '/minha-rotina?tab=revisoes';
  // Only `tab` is taken from the chosen entry; the other parameters of the routine, here
  // `view=mapa`, are kept.
  expect(bottomNavTarget(revisoes, '/minha-rotina', '?tab=execucoes&view=mapa')).toBe(
    '/minha-rotina?tab=revisoes&view=mapa',
  );
  // Parameters are carried over only from the routine to the routine: the search of another page
  // is dropped, and `/alvos` doesn't receive the map view.
  expect(bottomNavTarget(revisoes, '/alvos', '?busca=sul')).toBe(revisoes);
  expect(bottomNavTarget('/alvos', '/minha-rotina', '?view=mapa')).toBe('/alvos');
});
