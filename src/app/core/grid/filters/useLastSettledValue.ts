import { useState } from 'react';

/**
 * Returns the last value for which `isSettled` was true, so that no request is sent while the user types or has made a
 * mistake. The object only changes if its content does; null before the first one.
 */
export function useLastSettledValue<Value>(value: Value, isSettled: boolean): Value | null {
  const [settled, setSettled] = useState<Value | null>(null);
  const isNew = isSettled && JSON.stringify(value) !== JSON.stringify(settled);
  if (isNew) setSettled(value);
  return isNew ? value : settled;
}
