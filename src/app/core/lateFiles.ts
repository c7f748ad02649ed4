/**
 * Files of the program that are fetched only once they are needed. By then there may be no connection, or a new version on
 * the server, which has other files.
 */
import { queryOptions } from '@tanstack/react-query';

/** Its message says what to do. */
export class MissingFile extends Error {}

/** Fails with `MissingFile`. */
export async function fetchLate<File>(fetchFile: () => Promise<File>): Promise<File> {
  try {
    return await fetchFile();
  } catch (cause) {
    const reason = (await isReplaced())
      ? 'Há uma nova versão do Tovalin. Salve o que estiver editando e recarregue a página.'
      : 'Não foi possível carregar esta parte do Tovalin. Verifique sua conexão e tente novamente.';
    throw new MissingFile(reason, { cause });
  }
}

/** For a part of a screen that draws the file itself: when it can't be had, what stands around that part lives on. */
export const lateFileQuery = <File>(name: string, fetchFile: () => Promise<File>) =>
  queryOptions({
    queryKey: ['late-file', name],
    queryFn: () => fetchLate(fetchFile),
    staleTime: Number.POSITIVE_INFINITY,
  });

const ENTRY = 'script[type="module"][src]';

/** The page on the server starts with another script than this one did. */
async function isReplaced(): Promise<boolean> {
  try {
    const answer = await fetch('/', { cache: 'no-store' });
    const page = new DOMParser().parseFromString(await answer.text(), 'text/html');
    const present = page.querySelector(ENTRY)?.getAttribute('src');
    // a hotel's or shop's network answers with a page of its own
    return page.title === 'Tovalin' && present !== document.querySelector(ENTRY)?.getAttribute('src');
  } catch {
    return false;
  }
}
