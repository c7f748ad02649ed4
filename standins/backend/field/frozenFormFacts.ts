import type { RawFormSnapshot } from '../../../src/form/records/formRecords';
import { memoiseByObject } from '../../../src/text/data/memoiseByObject';
import { digestOf } from './digest';

export const formDigest = memoiseByObject<RawFormSnapshot, string>(digestOf);

/** Size of the form as JSON. */
export const formSize = memoiseByObject((form: RawFormSnapshot) => {
  const json = JSON.stringify(form);
  return { characters: json.length, bytes: Buffer.byteLength(json) };
});

/** Limit for a form to fit on one page of the work package, which includes its sections twice. */
const LARGEST_BYTES = 280_000;

/** Larger forms aren't downloaded: the phone only lists their executions. */
export const canTravel = (form: RawFormSnapshot) => formSize(form).bytes <= LARGEST_BYTES;
