/** Short hash that shows whether a long list has changed. Other programs compute other hashes for the same list. */

/** The order of an object's members doesn't matter, that of array items does. */
export function fingerprintJson(value: unknown): string {
  let hash = 2_166_136_261;
  const text = serializeWithSortedKeys(value, new Set());
  for (let place = 0; place < text.length; place += 1) {
    hash = Math.imul(hash ^ text.charCodeAt(place), 16_777_619);
  }
  return (hash >>> 0).toString(16).padStart(8, '0');
}

function serializeWithSortedKeys(value: unknown, visited: Set<object>): string {
  if (typeof value !== 'object' || value === null) return JSON.stringify(value) ?? 'null';
  if (visited.has(value)) return '"[Circular]"';
  visited.add(value);
  if (Array.isArray(value))
    return `[${value.map((item) => serializeWithSortedKeys(item, visited)).join(',')}]`;
  const members = Object.entries(value)
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([name, member]) => `${JSON.stringify(name)}:${serializeWithSortedKeys(member, visited)}`);
  return `{${members.join(',')}}`;
}
