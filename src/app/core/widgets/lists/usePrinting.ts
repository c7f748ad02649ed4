import { useState, useSyncExternalStore } from 'react';

let isAboutToPrint = false;

const isOnPaper = () => isAboutToPrint || matchMedia('print').matches;

/** The browser counts the pages before it says that the medium has changed: what is drawn only then would be cut off. */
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
 * Whether the page is being printed, and whether it ever was. Paper doesn't wait for what loads only when it comes into
 * view: the first printing asks for all of it, and the next one has it.
 */
export function usePrinting() {
  const isPrinted = useSyncExternalStore(followPrinting, isOnPaper);
  const [wasPrinted, setWasPrinted] = useState(false);
  if (isPrinted && !wasPrinted) setWasPrinted(true);
  return { isPrinted, wasPrinted };
}
