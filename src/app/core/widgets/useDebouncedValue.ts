import { type Dispatch, type SetStateAction, useEffect, useState } from 'react';

/** Debounces a value. The setter changes the result at once, for a search that is confirmed or cleared. */
export function useDebouncedValue<Value>(
  value: Value,
  delay = 300,
): [Value, Dispatch<SetStateAction<Value>>] {
  const [debounced, setDebounced] = useState(value);
  useEffect(() => {
    const timer = setTimeout(() => setDebounced(value), delay);
    return () => clearTimeout(timer);
  }, [value, delay]);
  return [debounced, setDebounced];
}
