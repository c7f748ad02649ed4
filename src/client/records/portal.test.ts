/*
 * Checks how `portalVocabulary` fills gaps in a Portal's own words and columns. Both tests parse
 * partial input through `wordsOf` and compare the result with the defaults.
 */
import { expect, test } from 'vitest';
import { parse } from '../../text/data/schema';
import { DEFAULT_TARGET_LIST_COLUMNS, type PortalVocabulary, portalVocabulary } from './portal';

const wordsOf = (sent: object) => parse(portalVocabulary, sent) as PortalVocabulary;

// In the first case, `responsavel_nome` becomes `responsaveis` and keeps its place before
// `cidade`. The later `nome` and `responsaveis` are dropped as duplicates, and `x` as unknown.
test.each([
  [
    'old names are converted, unknown ones ignored',
    ['responsavel_nome', 'cidade', 'x', 'nome', 'responsaveis'],
    ['codigo_externo', 'nome', 'responsaveis', 'cidade'],
  ],
  ['code and name always come first', ['x'], ['codigo_externo', 'nome']],
  ['default columns if none are chosen', [], DEFAULT_TARGET_LIST_COLUMNS],
])('reads the columns that a Portal has chosen for its list of targets: %s', (_, colunas, shown) => {
  expect(wordsOf({ listaAlvo: { colunas } }).listaAlvo.colunas).toEqual(shown);
});

test('uses the default term, such as “Alvo”, where a Portal has not defined its own', () => {
  const usual = wordsOf({});
  const words = wordsOf({
    alvo: { singular: null, plural: 'Lojas' },
    execucao: null,
    responsaveis: { label: 'Gestores' },
    rotina: { label: 'Rotina' },
    atividades: { label: 'Minhas Visitas' },
    detalheAlvo: { campos: { cpf_cnpj: false } },
  });
  // `label` fills the missing plural but also stays in the result. `atividades` replaces `rotina`
  // and then disappears, so a second parse finds nothing left to override.
  expect(words).toEqual({
    ...usual,
    alvo: { singular: 'Alvo', plural: 'Lojas' },
    responsaveis: { singular: 'Responsável', plural: 'Gestores', label: 'Gestores' },
    rotina: { label: 'Minhas Visitas' },
    detalheAlvo: { ...usual.detalheAlvo, campos: { ...usual.detalheAlvo.campos, cpf_cnpj: false } },
  });
  // the result can be parsed again, as it is also stored on the device
  expect(wordsOf(words)).toEqual(words);
});
