import { useState, useSyncExternalStore } from 'react';

let isAboutToPrint = false;

const isPrinting = () => isAboutToPrint || matchMedia('print').matches;

/**
 * Also listens to `beforeprint`, as the browser counts the pages before it reports the change of medium: rows rendered
 * only after that would be cut off.
 */
function subscribeToPrinting(notify: () => void): () => void {
  const listeners = new AbortController();
  const { signal } = listeners;
  const onPrintEvent = ({ type }: Event) => {
    isAboutToPrint = type === 'beforeprint';
    notify();
  };
  window.addEventListener('beforeprint', onPrintEvent, { signal });
  window.addEventListener('afterprint', onPrintEvent, { signal });
  matchMedia('print').addEventListener('change', notify, { signal });
  return () => listeners.abort();
}

/**
 * Whether the page is being printed, and whether it ever was. A print doesn't wait for images that load when they come
 * into view: the first one starts to load them all, and the next one contains them.
 */
export function usePagePrintStatus() {
  const isPrinted = useSyncExternalStore(subscribeToPrinting, isPrinting);
  const [wasPrinted, setWasPrinted] = useState(false);
  if (isPrinted && !wasPrinted) setWasPrinted(true);
  return { isPrinted, wasPrinted };
}
