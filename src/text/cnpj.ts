/** A company's number as 12.345.678/0001-95; anything that hasn't its 14 digits stays as it was written. */
export function formatCnpj(text: string): string {
  const digits = text.replace(/\D/g, '');
  if (digits.length !== 14) return text;
  return digits.replace(/(..)(...)(...)(....)(..)/, '$1.$2.$3/$4-$5');
}
