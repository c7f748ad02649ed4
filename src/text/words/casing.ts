/** A Portal writes its words as it likes: "Ponto de Venda". What a text makes of them depends on the place. */

/** "ponto de venda": within a sentence. */
export const lowerCase = (word: string) => word.toLocaleLowerCase('pt-BR');

/** "ponto de Venda" */
export const lowerFirst = (word: string) => word.charAt(0).toLocaleLowerCase('pt-BR') + word.slice(1);

/** "Ponto de Venda": as the Portal writes it, at the beginning of a sentence. */
export const upperFirst = (word: string) => word.charAt(0).toLocaleUpperCase('pt-BR') + word.slice(1);

/** "Ponto de venda" */
export const capitalizeWord = (word: string) => upperFirst(lowerCase(word));
