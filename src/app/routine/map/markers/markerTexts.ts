/*
 * Builds the title and accessible name of target and cluster markers, replacing HTML characters
 * because target names are free text.
 */
import { inflect } from '../../../../text/words/agreement';

/** Replaces characters with a meaning in HTML by spaces. */
const removeHtmlCharacters = (text: string) => text.replace(/[<>"'&]/g, ' ').trim();

/**
 * Only exactly 1 takes the singular, so 0 gives "0 pendências".
 */
export const formatOpenItemCount = (count: number) => `${count} ${count === 1 ? 'pendência' : 'pendências'}`;

export function buildTargetMarkerTexts(name: string, count: number) {
  const pending = formatOpenItemCount(count);
  return {
    title: removeHtmlCharacters(`${name}: ${pending}`),
    name: removeHtmlCharacters(`${name}, ${pending}`),
  };
}

export function buildClusterMarkerTexts(count: number, targets: string) {
  // The name below reuses this title, so it is already free of HTML characters.
  const title = removeHtmlCharacters(`${count} ${targets}`);
  return { title, name: `${title} ${inflect('agrupadas', targets)}` };
}
