import { useSyncExternalStore } from 'react';
import { todayInSaoPaulo } from '../../text/time/dates';

/** Returns today's date as YYYY-MM-DD, and updates components that stay open after midnight. */
export const useToday = () => useSyncExternalStore(subscribeToClock, () => todayInSaoPaulo());

function subscribeToClock(onTick: () => void) {
  const timer = setInterval(onTick, 5000);
  return () => clearInterval(timer);
}
