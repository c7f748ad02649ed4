/**
 * Every Portal has its own words, and the sentences around them must agree. Texts are written for "execução", which is
 * feminine, and give here whatever depends on the word:
 *
 *     `Não foi possível carregar ${phrase('a', execution)}.`         "a execução", "o chamado"
 *     `${phrase('Nenhuma', form)} ${inflect('encontrada', form)}.`     "Nenhum formulário encontrado"
 */
import { capitalizeWord } from './casing';
import { grammaticalGender } from './grammaticalGender';

/** The first that fits counts. */
const MASCULINE_FORMS: readonly [feminine: RegExp, masculine: string][] = [
  [/^à(s?)$/, 'ao$1'],
  [/^minha(s?)$/, 'meu$1'],
  [/^sua(s?)$/, 'seu$1'],
  [/^([dn]?es[st])a(s?)$/, '$1e$2'],
  [/uma$/, 'um'],
  [/umas$/, 'uns'],
  [/a(s?)$/, 'o$1'],
];

function masculineOf(feminine: string): string {
  const lower = feminine.toLowerCase();
  const rule = MASCULINE_FORMS.find(([ending]) => ending.test(lower));
  const masculine = rule ? lower.replace(...rule) : lower;
  return feminine === lower ? masculine : capitalizeWord(masculine);
}

/** Articles, adjectives, participles: all of them in the feminine, as they come out in the gender of the word. */
export function inflect(feminine: string, word: string): string {
  return grammaticalGender(word) === 'f' ? feminine : feminine.split(' ').map(masculineOf).join(' ');
}

/** The word with what stands before it: "da visita", "Todos os chamados". */
export function phrase(feminine: string, word: string): string {
  return `${inflect(feminine, word)} ${word}`;
}
