import { useState } from 'react';

/**
 * Returns the last valid value, or null if there was none yet. So no request is sent while the user types or has made a
 * mistake. A value with the same content keeps its object identity.
 */
export function useLastSettledValue<Value>(value: Value, isSettled: boolean): Value | null {
  const [settled, setSettled] = useState<Value | null>(null);
  const isNew = isSettled && JSON.stringify(value) !== JSON.stringify(settled);
  if (isNew) setSettled(value);
  return isNew ? value : settled;
}
