/**
 * Every Portal chooses its own words, and the sentences around them must agree. The ending tells the gender of
 * most nouns; the lists hold the words of this trade whose ending misleads, also as typed without accents.
 */
const FEMININE_ENDING = /(ção|ções|são|sões|dades?|gem|gens|ices?|tudes?|as?)$/;

const FEMININE_DESPITE_ENDING = new Set([
  'os', // "ordem de serviço"
  'ordem',
  'filial',
  'equipe',
  'analise',
  'análise',
  'execucao',
  'revisao',
  'inspecao',
  'avaliacao',
  'aprovacao',
  'validacao',
  'classificacao',
  'secao',
  'região',
  'regiões',
  'regiao',
]);

const MASCULINE_DESPITE_ENDING = new Set([
  'mapa',
  'problema',
  'sistema',
  'programa',
  'tema',
  'clima',
  'cronograma',
  'diagrama',
]);

/** The first word decides: "ponto de venda" is masculine. Without a word, as for "execução": feminine. */
export function grammaticalGender(word: string | null | undefined): 'f' | 'm' {
  const [noun = ''] = (word ?? '').trim().toLowerCase().split(/\s+/);
  if (!noun || FEMININE_DESPITE_ENDING.has(noun)) return 'f';
  if (MASCULINE_DESPITE_ENDING.has(noun)) return 'm';
  return FEMININE_ENDING.test(noun) ? 'f' : 'm';
}
