/** For comparing what people wrote: "Não" and " nao" are the same word. */
export function foldTextPtBr(value: string | null | undefined): string {
  return (value ?? '')
    .trim()
    .toLocaleLowerCase('pt-BR')
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '');
}
