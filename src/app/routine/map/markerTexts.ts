/*
 * Builds the titles and names of target and cluster markers, free of characters that are special
 * in HTML.
 */
import { articleOf } from '../../../text/words/articles';

/** What HTML would read as its own becomes a blank. */
const sanitize = (text: string) => text.replace(/[<>"'&]/g, ' ').trim();

export const pendingText = (count: number) => `${count} ${count === 1 ? 'pendência' : 'pendências'}`;

/**
 * For `A&B` and 1, the title is "A B: 1 pendência" and the name "A B, 1 pendência".
 */
export function targetMarkerTexts(name: string, count: number) {
  const pending = pendingText(count);
  return { title: sanitize(`${name}: ${pending}`), name: sanitize(`${name}, ${pending}`) };
}

/**
 * The article supplies the vowel for the gender: `a` gives "agrupadas", `o` gives "agrupados".
 */
export function clusterMarkerTexts(count: number, targetPluralLower: string) {
  const title = sanitize(`${count} ${targetPluralLower}`);
  return { title, name: `${title} agrupad${articleOf(targetPluralLower)}s` };
}
