/*
 * Pins the gender lookup through its public wrappers: listed exceptions, plurals, missing accents,
 * and blank or undefined words, which count as feminine.
 */
import { expect, test } from 'vitest';
import { articleOf, capitalizeWord, contractionAoOf, contractionAsOf } from './articles';

// "Filiais" is feminine because "ais" becomes "al" and "filial" is listed; "Sistemas" becomes
// "sistema", whose masculine listing is checked before the feminine ending "as".
test.each([
  ['Loja', 'a'],
  ['Visitas', 'a'],
  ['OS', 'a'],
  ['Ordem de serviço', 'a'],
  ['execucao', 'a'],
  ['Ordens de serviço', 'a'],
  ['Filial', 'a'],
  ['Filiais', 'a'],
  ['Equipes', 'a'],
  ['Análises', 'a'],
  ['Sede', 'a'],
  ['Redes', 'a'],
  ['Torre', 'a'],
  ['Reunião', 'a'],
  ['Reuniões', 'a'],
  ['', 'a'],
  [undefined, 'a'],
  ['Ponto de venda', 'o'],
  ['Mapa', 'o'],
  ['Sistemas', 'o'],
  ['Cliente', 'o'],
  ['Imóvel', 'o'],
  ['Balcão', 'o'],
])('%j takes the article "%s"', (word, article) => {
  expect(articleOf(word)).toBe(article);
});

test('at the head of a sentence only the first letter changes', () => {
  expect([contractionAoOf('loja', true), contractionAsOf('chamados', true)]).toEqual(['À', 'Aos']);
  expect(capitalizeWord('  áREA Técnica ')).toBe('Área técnica');
  // A blank word is trimmed to nothing, so the fallback applies and is recased too.
  expect([capitalizeWord(' ', 'ALVO'), capitalizeWord(null)]).toEqual(['Alvo', '']);
});
