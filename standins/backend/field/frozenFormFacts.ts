import type { RawFormSnapshot } from '../../../src/form/records/formRecords';
import { memoiseByObject } from '../../../src/text/data/memoiseByObject';
import { digestOf } from './digest';

export const formDigest = memoiseByObject<RawFormSnapshot, string>(digestOf);

/** Of the form's JSON. */
export const formSize = memoiseByObject((form: RawFormSnapshot) => {
  const json = JSON.stringify(form);
  return { characters: json.length, bytes: Buffer.byteLength(json) };
});

/** Half a page of the work package, as form and sections both travel on it. */
const LARGEST_BYTES = 280_000;

/** A form that is larger than any page stays here, and its executions are only listed on the phone. */
export const canTravel = (form: RawFormSnapshot) => formSize(form).bytes <= LARGEST_BYTES;
