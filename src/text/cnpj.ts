/** Formats a company's tax number as 12.345.678/0001-95; text without exactly 14 digits is returned unchanged. */
export function formatCnpj(text: string): string {
  const digits = text.replace(/\D/g, '');
  if (digits.length !== 14) return text;
  return digits.replace(/(..)(...)(...)(....)(..)/, '$1.$2.$3/$4-$5');
}
