import { useState } from 'react';

/**
 * Returns the last valid value, or null if there was none yet. So no request is sent while the user types or has made a
 * mistake. A value with the same content keeps its object identity.
 */
export function useLastValidValue<Value>(value: Value, isValid: boolean): Value | null {
  const [lastValid, setSettled] = useState<Value | null>(null);
  const isNew = isValid && JSON.stringify(value) !== JSON.stringify(lastValid);
  if (isNew) setSettled(value);
  return isNew ? value : lastValid;
}
