/** A Portal writes its words as it likes: "Ponto de Venda". What a text makes of them depends on the place. */

/** "ponto de venda": within a sentence. */
export const lowerCase = (word: string) => word.toLocaleLowerCase('pt-BR');

/** "ponto de Venda" */
export const lowerFirst = (word: string) => word.charAt(0).toLocaleLowerCase('pt-BR') + word.slice(1);

/** "Ponto de venda" */
export function capitalizeWord(word: string): string {
  const lower = lowerCase(word);
  return lower.charAt(0).toLocaleUpperCase('pt-BR') + lower.slice(1);
}
