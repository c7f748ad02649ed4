import { createHash } from 'node:crypto';
import { canonicalJson } from '../../../src/text/data/canonicalJson';

/** The digest that phones compute, too, but at once: a call that waited for it could meet another one's writes. */
export const digestOf = (value: unknown): string =>
  createHash('sha256').update(canonicalJson(value)).digest('hex');
