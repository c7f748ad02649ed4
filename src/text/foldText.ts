/** Replaces the non-breaking spaces in texts from spreadsheets and e-mails, as searches wouldn't match them. */
export const withPlainSpaces = (text: string) => text.replace(/[\u00a0\u202f]/g, ' ');

/** Normalises text for comparisons: "Não" and " nao" become equal. */
export function foldTextPtBr(value: string | null | undefined): string {
  return withPlainSpaces(value ?? '')
    .trim()
    .toLocaleLowerCase('pt-BR')
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '');
}
