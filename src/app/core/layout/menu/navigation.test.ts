import { expect, test } from 'vitest';
import { portalVocabulary } from '../../../../client/records/portal';
import { sampleSession } from '../../../../client/testBrowser';
import { parse } from '../../../../text/data/schema';
import { type Access, accessRightsOf } from '../../session/access/access';
import { DEFAULT_VOCABULARY } from '../../vocabulary/vocabulary';
import { bottomNavItems, bottomNavSelection, bottomNavTarget } from './bottomNavigation';
import { listMenuGroups, selectedMenuPath } from './navigation';

const personWith = (permissoes: string[], papeis_globais: string[] = []) =>
  accessRightsOf(sampleSession({ user: { ...sampleSession().user, permissoes, papeis_globais } }));

const labels = (auth: Access, isWide = true, words = DEFAULT_VOCABULARY) =>
  listMenuGroups(auth, words, isWide).map(({ caption, entries }) => [
    caption,
    ...entries.map(({ label }) => label),
  ]);

test('global roles administer the platform and see nothing of a Portal’s work', () => {
  expect(labels(personWith([], ['PROPRIETARIO']))).toEqual([
    ['Administração', 'Auditoria', 'Plataforma', 'Usuários Globais'],
  ]);
  expect(labels(personWith([], ['SUPORTE']))).toEqual([['Administração', 'Auditoria', 'Usuários Globais']]);
});

test('all permissions together open everything but what must be granted by name', () => {
  const everything = labels(personWith(['*']));
  expect(everything.map(([caption, ...entries]) => [caption, entries.length])).toEqual([
    [null, 11],
    ['Configurações', 2],
  ]);
  expect(labels(personWith(['*', 'SESSOES_GERENCIAR']))).toContainEqual(['Segurança', 'Sessões do Portal']);
});

test('the menu speaks the Portal’s words, and an emptied word doesn’t leave an entry without a name', () => {
  const words = parse(portalVocabulary, { alvo: { plural: 'Lojas' }, execucao: { plural: '' } });
  const person = personWith(['LOCAIS_VISUALIZAR', 'EXECUCOES_VISUALIZAR']);
  expect(labels(person, true, words)).toEqual([[null, 'Lojas', 'Execuções']]);
});

test.each([
  ['a field worker finds everything below', ['ATIVIDADES_VISUALIZAR', 'LOCAIS_VISUALIZAR'], []],
  [
    'who also administers executions keeps their list',
    ['ATIVIDADES_VISUALIZAR', 'EXECUCOES_VISUALIZAR', 'REVISOES_FINALIZAR', 'USUARIOS_CRIAR'],
    [['Web Administrativa', 'Execuções', 'Usuários']],
  ],
])('on a narrow screen, %s', (_, permissions, menu) => {
  expect(labels(personWith(permissions), false)).toEqual(menu);
});

test.each([
  ['/execucoes/revisoes/12', '/execucoes/revisoes'],
  ['/execucoes/12', '/execucoes'],
  ['/plataforma/identidades-globais', undefined],
  ['/execucoesx', undefined],
])('the page %s belongs to the entry %s', (page, entry) => {
  expect(selectedMenuPath(listMenuGroups(personWith(['*']), DEFAULT_VOCABULARY, true), page)).toBe(entry);
});

test('the bottom navigation leads field workers into their list, and others to the whole one', () => {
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

test.each([
  ['/minha-rotina', '?view=mapa&tab=revisoes', 'revisoes'],
  ['/minha-rotina', '', 'execucoes'],
  ['/fila-de-envio', '', 'execucoes'],
  ['/execucoes/revisoes/7', '', 'revisoes'],
  ['/execucoes/7', '', 'execucoes'],
  ['/alvos/7', '', 'alvos'],
  ['/meu-perfil/dados', '', null],
])('on %s%s the bottom navigation shows %s', (path, query, selected) => {
  expect(bottomNavSelection(path, query)).toBe(selected);
});

test('changing between the tabs of the work list keeps its view and filters', () => {
  const revisoes = '/minha-rotina?tab=revisoes';
  expect(bottomNavTarget(revisoes, '/minha-rotina', '?tab=execucoes&view=mapa')).toBe(
    '/minha-rotina?tab=revisoes&view=mapa',
  );
  expect(bottomNavTarget(revisoes, '/alvos', '?busca=sul')).toBe(revisoes);
  expect(bottomNavTarget('/alvos', '/minha-rotina', '?view=mapa')).toBe('/alvos');
});
