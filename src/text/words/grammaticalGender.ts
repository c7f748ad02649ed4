/**
 * Finds the gender of a Portal's own terms, so that texts can agree with them. The ending decides for most nouns; the
 * lists hold common exceptions, without accents and in the singular, as nouns are compared in that form.
 */
import { foldTextPtBr } from '../foldText';

const FEMININE_ENDING = /(ção|ções|são|sões|dades?|gem|gens|ices?|tudes?|as?)$/;

const FEMININE_DESPITE_ENDING = new Set([
  'os', // "OS" is short for "ordem de serviço"
  ...['ordem', 'filial', 'equipe', 'analise', 'sede', 'rede', 'torre', 'regiao', 'reuniao', 'foto'],
  // for users who omit the accents, by which the ending is recognised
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

function toSingular(noun: string): string {
  const [plural, singular] = PLURAL_ENDINGS.find(([ending]) => ending.test(noun)) ?? [/$/, ''];
  return noun.replace(plural, singular);
}

/**
 * The first word decides: "ponto de venda" is masculine. Without a word, the default term "execução" applies: feminine.
 */
export function grammaticalGender(word: string | null | undefined): 'f' | 'm' {
  const [noun = ''] = (word ?? '').trim().toLowerCase().split(/\s+/);
  const folded = foldTextPtBr(noun);
  const isListed = FEMININE_DESPITE_ENDING.has(folded) || FEMININE_DESPITE_ENDING.has(toSingular(folded));
  if (!noun || isListed) return 'f';
  if (MASCULINE_DESPITE_ENDING.has(toSingular(folded))) return 'm';
  return FEMININE_ENDING.test(noun) ? 'f' : 'm';
}
