import { createHash } from 'node:crypto';
import { canonicalJson } from '../../../src/text/data/canonicalJson';

/** The same digest that phones compute, but synchronous: while a request waits, another one could change the data. */
export const digestOf = (value: unknown): string =>
  createHash('sha256').update(canonicalJson(value)).digest('hex');
