import { useEffect, useRef } from 'react';
import { useBusyAction } from '../saving/useBusyAction';
import { loadChunk } from './loadChunk';

/**
 * Opens a `lazyComponent` once it is there. Drawn before that, one that can't be loaded takes the whole screen down, with
 * what somebody is writing in it.
 */
export function useLazyDialog(dialog: { fetch: () => Promise<unknown> }) {
  // nothing was sent that people would have to look after, and only this button waits
  const { busy, run } = useBusyAction({ tellsOfWait: true });
  const isHere = useRef(false);
  useEffect(() => {
    isHere.current = true;
    return () => {
      isHere.current = false;
    };
  }, []);

  return {
    /** On a slow line the button that opens it shows that it has been pressed. */
    isComing: busy,
    open: (show: () => unknown) =>
      run(async () => {
        try {
          await loadChunk(dialog.fetch);
        } catch (failure) {
          if (isHere.current) throw failure;
          // whoever has gone on to another screen misses nothing there
          return;
        }
        await show();
      }),
  };
}
