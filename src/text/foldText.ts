/** Normalises text for comparisons: "Não" and " nao" become equal. */
export function foldTextPtBr(value: string | null | undefined): string {
  return (value ?? '')
    .trim()
    .toLocaleLowerCase('pt-BR')
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '');
}
