import { useState } from 'react';

/**
 * The value as it last was when it counted: while somebody types, or has mistyped, nothing new is asked. It stays the
 * same object as long as nothing in it changes; null until one has counted.
 */
export function useLastSettled<Value>(value: Value, isSettled: boolean): Value | null {
  const [settled, setSettled] = useState<Value | null>(null);
  const isNew = isSettled && JSON.stringify(value) !== JSON.stringify(settled);
  if (isNew) setSettled(value);
  return isNew ? value : settled;
}
