import { createHash } from 'node:crypto';
import { canonicalJson } from '../../../src/text/data/canonicalJson';

/** Phones compute the same. At once, unlike theirs: a call that waited half way could meet another one's writes. */
export const digestOf = (value: unknown): string =>
  createHash('sha256').update(canonicalJson(value)).digest('hex');
