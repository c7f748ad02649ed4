/*
 * Checks the grammatical gender found for Portuguese nouns, and that words placed before a noun
 * follow it.
 */
import { expect, test } from 'vitest';
import { inflect, phrase } from './agreement';
import { grammaticalGender } from './grammaticalGender';

// Endings alone don't decide: Mapa is masculine despite its -a, and Reunião is feminine while
// Balcão is masculine. An empty or missing word counts as feminine.
test.each([
  ['Loja', 'f'],
  ['Visitas', 'f'],
  ['OS', 'f'],
  ['Ordem de serviço', 'f'],
  ['execucao', 'f'],
  ['Ordens de serviço', 'f'],
  ['Filial', 'f'],
  ['Filiais', 'f'],
  ['Equipes', 'f'],
  ['Análises', 'f'],
  ['Sede', 'f'],
  ['Redes', 'f'],
  ['Torre', 'f'],
  ['Reunião', 'f'],
  ['Reuniões', 'f'],
  ['', 'f'],
  [undefined, 'f'],
  ['Ponto de venda', 'm'],
  ['Mapa', 'm'],
  ['Sistemas', 'm'],
  ['Cliente', 'm'],
  ['Imóvel', 'm'],
  ['Balcão', 'm'],
])('the gender of the Portuguese word %j is "%s"', (word, gender) => {
  expect(grammaticalGender(word)).toBe(gender);
});

test('puts articles and pronouns before a masculine word into the masculine form', () => {
  // The list is in the feminine, so a feminine noun must leave it unchanged; the noun itself stays
  // as given, even after "Alguns".
  const before = 'A, às, da, nesta, Nenhuma, uma, Algumas, Minhas, suas, a próxima, Todas as';
  expect(inflect(before, 'loja')).toBe(before);
  expect(before.split(', ').map((text) => phrase(text, 'chamado'))).toEqual([
    'O chamado',
    'aos chamado',
    'do chamado',
    'neste chamado',
    'Nenhum chamado',
    'um chamado',
    'Alguns chamado',
    'Meus chamado',
    'seus chamado',
    'o próximo chamado',
    'Todos os chamado',
  ]);
});
