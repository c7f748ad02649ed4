/**
 * Lazy loading of the program's files. When one is needed, the connection may be lost, or the server may have a new
 * version with other files.
 */
import { queryOptions } from '@tanstack/react-query';

/** Error whose message tells the user what to do. */
export class ChunkLoadError extends Error {}

/** Rejects with a `ChunkLoadError` if the file can't be loaded. */
export async function loadChunk<File>(fetchFile: () => Promise<File>): Promise<File> {
  try {
    return await fetchFile();
  } catch (cause) {
    throw new ChunkLoadError(await buildChunkErrorMessage(String(cause)), { cause });
  }
}

/** Loads a file as a query, for one part of a screen: if that fails, the rest of the screen stays usable. */
export const chunkQuery = <File>(name: string, fetchFile: () => Promise<File>) =>
  queryOptions({
    queryKey: ['late-file', name],
    queryFn: () => loadChunk(fetchFile),
    staleTime: Number.POSITIVE_INFINITY,
  });

const FAILED = 'Não foi possível carregar esta parte do Tovalin.';
const RELOAD = 'Salve o que estiver editando e recarregue a página.';

/**
 * Errors so far. If one occurs again, the message asks for a reload of the page: without it, Firefox never requests a
 * failed file again.
 */
const earlierFailures = new Set<string>();

async function buildChunkErrorMessage(failure: string): Promise<string> {
  const isRepeated = earlierFailures.has(failure);
  earlierFailures.add(failure);
  const entry = await fetchEntryScriptUrl();
  if (entry !== null && entry !== entryScriptUrlOf(document))
    return `Há uma nova versão do Tovalin. ${RELOAD}`;
  return `${FAILED} ${entry !== null && isRepeated ? RELOAD : 'Verifique sua conexão e tente novamente.'}`;
}

/** Returns the address of the page's entry script, which differs between versions. */
const entryScriptUrlOf = (page: Document) =>
  page.querySelector('script[type="module"][src]')?.getAttribute('src');

/** Returns null if the server can't be reached. */
async function fetchEntryScriptUrl() {
  try {
    const response = await fetch('/', { cache: 'no-store' });
    const page = new DOMParser().parseFromString(await response.text(), 'text/html');
    // public Wi-Fi may respond with its own sign-in page
    return page.title === 'Tovalin' ? entryScriptUrlOf(page) : null;
  } catch {
    return null;
  }
}
