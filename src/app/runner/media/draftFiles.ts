/** Names for what people pick: photos, files, and how many of them. */
import { randomUuid } from '../../../text/data/identifiers';

/** By it the server recognises an upload that is repeated. */
export const newDraftFileId = randomUuid;

const EXTENSION: Readonly<Record<string, string>> = { 'image/png': '.png', 'image/webp': '.webp' };

/** Cameras name photos as they like; the server takes only names that end like an image. */
export function photoFileName(name: string | null | undefined, mime: string): string {
  const given = name?.trim() || 'foto';
  return /\.(jpe?g|png|webp)$/i.test(given) ? given : given + (EXTENSION[mime] ?? '.jpg');
}

export const base64DataUrl = (base64: string, mime: string) => `data:${mime};base64,${base64}`;

export const fileCountPhrase = (count: number) => `${count} ${count === 1 ? 'arquivo' : 'arquivos'}`;

export const filesAddedPhrase = (count: number) =>
  `${fileCountPhrase(count)} ${count === 1 ? 'foi adicionado' : 'foram adicionados'}`;
