import { inflect } from '../../../../text/words/agreement';

/** Replaces characters with a meaning in HTML by spaces. */
const sanitize = (text: string) => text.replace(/[<>"'&]/g, ' ').trim();

export const pendingText = (count: number) => `${count} ${count === 1 ? 'pendência' : 'pendências'}`;

export function targetMarkerTexts(name: string, count: number) {
  const pending = pendingText(count);
  return { title: sanitize(`${name}: ${pending}`), name: sanitize(`${name}, ${pending}`) };
}

export function clusterMarkerTexts(count: number, targets: string) {
  const title = sanitize(`${count} ${targets}`);
  return { title, name: `${title} ${inflect('agrupadas', targets)}` };
}
