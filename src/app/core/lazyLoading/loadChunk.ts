/**
 * Files of the program that are fetched only once they are needed. By then there may be no connection, or a new version on
 * the server, which has other files.
 */
import { queryOptions } from '@tanstack/react-query';

/** Its message says what to do. */
export class ChunkLoadError extends Error {}

/** Fails with `ChunkLoadError`. */
export async function loadChunk<File>(fetchFile: () => Promise<File>): Promise<File> {
  try {
    return await fetchFile();
  } catch (cause) {
    throw new ChunkLoadError(await findAdvice(String(cause)), { cause });
  }
}

/** For a part of a screen that draws the file itself: when it can't be had, what stands around that part lives on. */
export const chunkQuery = <File>(name: string, fetchFile: () => Promise<File>) =>
  queryOptions({
    queryKey: ['late-file', name],
    queryFn: () => loadChunk(fetchFile),
    staleTime: Number.POSITIVE_INFINITY,
  });

const FAILED = 'Não foi possível carregar esta parte do Tovalin.';
const RELOAD = 'Salve o que estiver editando e recarregue a página.';

/** Firefox asks for none of these files again before the page is loaded anew. */
const failures = new Set<string>();

async function findAdvice(failure: string): Promise<string> {
  const isRepeated = failures.has(failure);
  failures.add(failure);
  const entry = await entryOnServer();
  if (entry !== null && entry !== entryOf(document)) return `Há uma nova versão do Tovalin. ${RELOAD}`;
  return `${FAILED} ${entry !== null && isRepeated ? RELOAD : 'Verifique sua conexão e tente novamente.'}`;
}

/** The script with which a page starts; each version has its own. */
const entryOf = (page: Document) => page.querySelector('script[type="module"][src]')?.getAttribute('src');

/** Null where the server can't be reached. */
async function entryOnServer() {
  try {
    const response = await fetch('/', { cache: 'no-store' });
    const page = new DOMParser().parseFromString(await response.text(), 'text/html');
    // a hotel's or shop's network responds with a page of its own
    return page.title === 'Tovalin' ? entryOf(page) : null;
  } catch {
    return null;
  }
}
