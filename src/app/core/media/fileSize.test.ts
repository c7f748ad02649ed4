/*
 * Checks the limits between units and the rounding: 1536 bytes are 1.5 KB, shown as "2 KB".
 */
import { expect, test } from 'vitest';
import { formatFileSize } from './fileSize';

test.each([
  [0, '0 B'],
  [1023, '1023 B'],
  [1024, '1 KB'],
  [1536, '2 KB'],
  [1_048_576, '1.0 MB'],
  [5_767_168, '5.5 MB'],
  [-1, ''],
  [Number.NaN, ''],
  [undefined, ''],
])('shows a file size of %s bytes as "%s"', (bytes, text) => {
  expect(formatFileSize(bytes)).toBe(text);
});
