/*
 * Pins down the exact text and digest of canonical JSON, since a difference of one byte would
 * change the digest.
 */
import { expect, it } from 'vitest';
import { canonicalJson, digestCanonicalJson, sameJsonContent } from './canonicalJson';

// `JSON.parse` creates a real member called "__proto__"; in an object literal the same name would
// set the prototype and test nothing.
it.each([
  [
    'members in sorted order, but arrays in their own',
    { b: 1, a: [3, { d: 1, c: 2 }] },
    '{"a":[3,{"c":2,"d":1}],"b":1}',
  ],
  ['names sorted by character code, not by alphabet', { á: 1, a: 2, B: 3 }, '{"B":3,"a":2,"á":1}'],
  ['array indexes first, in numeric order', { x: 1, 10: 2, 9: 3, '08': 4 }, '{"9":3,"10":2,"08":4,"x":1}'],
  ['no missing members', { a: undefined, b: [undefined] }, '{"b":[null]}'],
  ['a member called “__proto__”', JSON.parse('{"b":1,"__proto__":{"a":2}}'), '{"__proto__":{"a":2},"b":1}'],
])('writes canonical JSON with %s', (_, value, text) => {
  expect(canonicalJson(value)).toBe(text);
});

it('computes the digest of canonical JSON from its UTF-8 bytes', async () => {
  expect(await digestCanonicalJson({})).toBe(
    '44136fa355b3678a1146ad16f7e8649e94fb4fc21fe77e8310c060f61caaff8a',
  );
  // "ç" and "ã" take two bytes each, so another encoding would give another digest.
  expect(await digestCanonicalJson('ação')).toBe(
    'e8e1b05df704e53dbd98c6cb1f9e92fcbf66d5a0e18c1e0779f024f6f42ff774',
  );
});

// Member order is ignored, but array order counts.
it('compares JSON objects whatever the order of their members, and never treats missing values as equal', () => {
  expect(sameJsonContent({ a: 1, b: [2] }, { b: [2], a: 1 })).toBe(true);
  expect(sameJsonContent({ a: [1, 2] }, { a: [2, 1] })).toBe(false);
  expect(sameJsonContent(undefined, undefined)).toBe(false);
});
