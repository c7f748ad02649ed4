/**
 * Caches the result for each object as long as the object exists. The objects must never change, such as a form
 * snapshot that a thousand executions share.
 */
export function memoiseByObject<Source extends object, Result>(
  compute: (source: Source) => Result,
): (source: Source) => Result {
  const known = new WeakMap<Source, { result: Result }>();
  return (source) => {
    const entry = known.get(source) ?? { result: compute(source) };
    known.set(source, entry);
    return entry.result;
  };
}
