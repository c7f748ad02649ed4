/** The small words before a word of the Portal's vocabulary, in the gender of that word. */
import { grammaticalGender } from './grammaticalGender';

/** The word with only its first letter in upper case; the fallback stands in for an empty one. */
export function capitalizeWord(word: string | null | undefined, fallback = ''): string {
  const lower = ((word ?? '').trim() || fallback.trim()).toLocaleLowerCase('pt-BR');
  return lower.charAt(0).toLocaleUpperCase('pt-BR') + lower.slice(1);
}

function agreeing(feminine: string, masculine: string) {
  return (word: string | null | undefined, capitalised = false): string => {
    const form = grammaticalGender(word) === 'f' ? feminine : masculine;
    return capitalised ? capitalizeWord(form) : form;
  };
}

export const articleOf = agreeing('a', 'o');
export const articlesOf = agreeing('as', 'os');
export const contractionAsOf = agreeing('às', 'aos');
export const contractionDoOf = agreeing('da', 'do');
export const contractionNoOf = agreeing('na', 'no');
export const contractionAoOf = agreeing('à', 'ao');
export const demonstrativeOf = agreeing('esta', 'este');
export const contractionDestaOf = agreeing('desta', 'deste');
export const contractionNestaOf = agreeing('nesta', 'neste');
export const noneOf = agreeing('nenhuma', 'nenhum');
export const newOf = agreeing('nova', 'novo');
