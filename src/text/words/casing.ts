/** Changes the case of a Portal's own terms, such as "Ponto de Venda", to fit where they are used. */

/** Returns "ponto de venda", for use within a sentence. */
export const lowerCase = (word: string) => word.toLocaleLowerCase('pt-BR');

/** Returns "ponto de Venda". */
export const lowerFirst = (word: string) => word.charAt(0).toLocaleLowerCase('pt-BR') + word.slice(1);

/** Returns "Ponto de Venda", for the beginning of a sentence. */
export const upperFirst = (word: string) => word.charAt(0).toLocaleUpperCase('pt-BR') + word.slice(1);

/** Returns "Ponto de venda". */
export const capitalizeWord = (word: string) => upperFirst(lowerCase(word));
