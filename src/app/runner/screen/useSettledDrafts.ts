import { startTransition, useEffect, useState } from 'react';
import type { RunnerState } from '../session/runnerState';
import { useRunner } from './runnerContext';

const PAUSE = 150;

/** The drafts as of the last pause in typing: for what is counted over the whole form, which no key should wait for. */
export function useSettledDrafts(): RunnerState['drafts'] {
  const { store } = useRunner().runner;
  const [drafts, setDrafts] = useState(() => store.read().drafts);
  useEffect(() => {
    let pause: ReturnType<typeof setTimeout> | undefined;
    const settle = () => startTransition(() => setDrafts(store.read().drafts));
    const settleSoon = () => {
      clearTimeout(pause);
      pause = setTimeout(settle, PAUSE);
    };
    settleSoon();
    const end = store.subscribe(settleSoon);
    return () => {
      end();
      clearTimeout(pause);
    };
  }, [store]);
  return drafts;
}
