/**
 * Works something out once for each object and remembers it for as long as the object lives. For objects that nothing
 * changes, such as a frozen form that a thousand executions share.
 */
export function memoiseByObject<Source extends object, Result>(
  workOut: (source: Source) => Result,
): (source: Source) => Result {
  const known = new WeakMap<Source, { result: Result }>();
  return (source) => {
    const entry = known.get(source) ?? { result: workOut(source) };
    known.set(source, entry);
    return entry.result;
  };
}
