import { useEffect, useRef } from 'react';
import { useBusyAction } from '../saving/useBusyAction';
import { loadChunk } from './loadChunk';

/**
 * Opens a `lazyComponent` after its file has loaded. If it were rendered earlier and the download failed, an error
 * would replace the whole screen, with everything that the user has typed.
 */
export function useLazyDialog(dialog: { fetch: () => Promise<unknown> }) {
  // the button itself shows the wait, so no message is needed
  const { busy, run } = useBusyAction({ tellsOfWait: true });
  const isMounted = useRef(false);
  useEffect(() => {
    isMounted.current = true;
    return () => {
      isMounted.current = false;
    };
  }, []);

  return {
    /** Whether the file is loading, so that the button can show it on a slow connection. */
    isLoading: busy,
    open: (show: () => unknown) =>
      run(async () => {
        try {
          await loadChunk(dialog.fetch);
        } catch (failure) {
          if (isMounted.current) throw failure;
          // the user has left the screen and no longer needs the dialog
          return;
        }
        await show();
      }),
  };
}
