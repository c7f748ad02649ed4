/**
 * Every Portal chooses its own words, and the sentences around them must agree. The ending tells the gender of
 * most nouns; the lists hold the words of this trade whose ending misleads, as people may type them: without
 * accents, in the singular or the plural.
 */
import { foldTextPtBr } from '../foldText';

const FEMININE_ENDING = /(ção|ções|são|sões|dades?|gem|gens|ices?|tudes?|as?)$/;

const FEMININE_DESPITE_ENDING = new Set([
  'os', // "ordem de serviço"
  ...['ordem', 'filial', 'equipe', 'analise', 'sede', 'rede', 'torre', 'regiao', 'reuniao', 'foto'],
  // known by their ending, but for those who type no accents
  ...['execucao', 'revisao', 'inspecao', 'avaliacao', 'aprovacao', 'validacao', 'classificacao', 'secao'],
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

const PLURAL_ENDINGS: [plural: RegExp, singular: string][] = [
  [/ns$/, 'm'],
  [/ais$/, 'al'],
  [/oes$/, 'ao'],
  [/s$/, ''],
];

function singularOf(noun: string): string {
  const [plural, singular] = PLURAL_ENDINGS.find(([ending]) => ending.test(noun)) ?? [/$/, ''];
  return noun.replace(plural, singular);
}

/** The first word decides: "ponto de venda" is masculine. Without a word, as for "execução": feminine. */
export function grammaticalGender(word: string | null | undefined): 'f' | 'm' {
  const [noun = ''] = (word ?? '').trim().toLowerCase().split(/\s+/);
  const folded = foldTextPtBr(noun);
  const isListed = FEMININE_DESPITE_ENDING.has(folded) || FEMININE_DESPITE_ENDING.has(singularOf(folded));
  if (!noun || isListed) return 'f';
  if (MASCULINE_DESPITE_ENDING.has(singularOf(folded))) return 'm';
  return FEMININE_ENDING.test(noun) ? 'f' : 'm';
}
