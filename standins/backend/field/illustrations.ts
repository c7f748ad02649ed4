import { createHash } from 'node:crypto';
import type { Execution } from '../data/executions';
import type { StoredFile } from '../data/files';
import { digestOf } from './digest';
import { formDigest } from './frozenFormFacts';

/** Headers by which a phone verifies that an image is the one in the frozen form. */
export const buildIllustrationHeaders = ({ record }: Execution, path: string, { bytes }: StoredFile) => ({
  'x-tovalin-illustration-contract': '1',
  'x-tovalin-snapshot-digest': formDigest(record.formulario_snapshot),
  'x-tovalin-reference-digest': digestOf(path),
  'x-tovalin-content-sha256': createHash('sha256').update(bytes).digest('hex'),
});
