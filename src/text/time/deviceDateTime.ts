/**
 * Formats when something happened on this phone, in its own time zone: "03/05/2024, 07:30". Null if the text is no
 * date.
 */
export function formatDateTimePtBr(text: string | null | undefined): string | null {
  const date = new Date(text || Number.NaN);
  if (Number.isNaN(date.getTime())) return null;
  return date.toLocaleString('pt-BR', {
    day: '2-digit',
    month: '2-digit',
    year: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
  });
}

/** Like `formatDateTimePtBr`, but with seconds, and empty if the text is no date. */
export function formatDateTimeWithSeconds(text: string | null | undefined): string {
  const date = new Date(text || Number.NaN);
  return Number.isNaN(date.getTime()) ? '' : date.toLocaleString('pt-BR');
}
