/** File names, data URLs and counts of picked photos and files. */
import { randomUuid } from '../../../text/data/identifiers';

/** Creates the idempotency key by which the server recognises a repeated upload. */
export const newDraftFileId = randomUuid;

const EXTENSION: Readonly<Record<string, string>> = { 'image/png': '.png', 'image/webp': '.webp' };

/** Adds an image extension if the name has none, as the server refuses photos without one. */
export function photoFileName(name: string | null | undefined, mime: string): string {
  const given = name?.trim() || 'foto';
  return /\.(jpe?g|png|webp)$/i.test(given) ? given : given + (EXTENSION[mime] ?? '.jpg');
}

export const base64DataUrl = (base64: string, mime: string) => `data:${mime};base64,${base64}`;

export const fileCountPhrase = (count: number) => `${count} ${count === 1 ? 'arquivo' : 'arquivos'}`;

export const filesAddedPhrase = (count: number) =>
  `${fileCountPhrase(count)} ${count === 1 ? 'foi adicionado' : 'foram adicionados'}`;
