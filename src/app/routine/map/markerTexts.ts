import { articleOf } from '../../../text/words/articles';

/** What HTML would read as its own becomes a blank. */
const sanitize = (text: string) => text.replace(/[<>"'&]/g, ' ').trim();

export function targetMarkerTexts(name: string, count: number) {
  return { title: sanitize(`${name}: ${count} pendências`), name: sanitize(`${name}, ${count} pendências`) };
}

export function clusterMarkerTexts(count: number, targetPluralLower: string) {
  const title = sanitize(`${count} ${targetPluralLower}`);
  return { title, name: `${title} agrupad${articleOf(targetPluralLower)}s` };
}
