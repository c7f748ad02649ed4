import { useState, useSyncExternalStore } from 'react';

let isAboutToPrint = false;

const isOnPaper = () => isAboutToPrint || matchMedia('print').matches;

/**
 * Also listens to `beforeprint`: the browser counts the pages before it reports the change of medium, and would cut off
 * what is rendered only then.
 */
function followPrinting(tell: () => void): () => void {
  const listeners = new AbortController();
  const { signal } = listeners;
  const turn = ({ type }: Event) => {
    isAboutToPrint = type === 'beforeprint';
    tell();
  };
  window.addEventListener('beforeprint', turn, { signal });
  window.addEventListener('afterprint', turn, { signal });
  matchMedia('print').addEventListener('change', tell, { signal });
  return () => listeners.abort();
}

/**
 * Whether the page is being printed, and whether it ever was. A print doesn't wait for images that load when they come
 * into view: the first one starts to load them all, and the next one contains them.
 */
export function usePrinting() {
  const isPrinted = useSyncExternalStore(followPrinting, isOnPaper);
  const [wasPrinted, setWasPrinted] = useState(false);
  if (isPrinted && !wasPrinted) setWasPrinted(true);
  return { isPrinted, wasPrinted };
}
