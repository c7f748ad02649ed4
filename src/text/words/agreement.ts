/**
 * Adapts Portuguese texts to the gender of a Portal's own terms. Texts are written for "execução", which is feminine,
 * and pass every word that depends on the gender to these functions:
 *
 *     `Não foi possível carregar ${phrase('a', execution)}.`         "a execução", "o chamado"
 *     `${phrase('Nenhuma', form)} ${inflect('encontrada', form)}.`     "Nenhum formulário encontrado"
 */
import { capitalizeWord } from './casing';
import { grammaticalGender } from './grammaticalGender';

/** The first matching pattern is used. */
const MASCULINE_FORMS: readonly [feminine: RegExp, masculine: string][] = [
  [/^à(s?)$/, 'ao$1'],
  [/^minha(s?)$/, 'meu$1'],
  [/^sua(s?)$/, 'seu$1'],
  [/^([dn]?es[st])a(s?)$/, '$1e$2'],
  [/uma$/, 'um'],
  [/umas$/, 'uns'],
  [/a(s?)$/, 'o$1'],
];

function toMasculine(feminine: string): string {
  const lower = feminine.toLowerCase();
  const rule = MASCULINE_FORMS.find(([ending]) => ending.test(lower));
  const masculine = rule ? lower.replace(...rule) : lower;
  return feminine === lower ? masculine : capitalizeWord(masculine);
}

/** Puts articles, adjectives or participles, given in the feminine, into the gender of `noun`. */
export function inflect(feminineWords: string, noun: string): string {
  return grammaticalGender(noun) === 'f'
    ? feminineWords
    : feminineWords.split(' ').map(toMasculine).join(' ');
}

/** Returns the noun with inflected words before it: "da visita", "Todos os chamados". */
export function phrase(feminineWords: string, noun: string): string {
  return `${inflect(feminineWords, noun)} ${noun}`;
}
