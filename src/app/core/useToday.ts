import { useSyncExternalStore } from 'react';
import { todayInSaoPaulo } from '../../text/time/dates';

/** YYYY-MM-DD. A list that stays open over night learns of the new day. */
export const useToday = () => useSyncExternalStore(watchClock, () => todayInSaoPaulo());

function watchClock(onTick: () => void) {
  const timer = setInterval(onTick, 5000);
  return () => clearInterval(timer);
}
