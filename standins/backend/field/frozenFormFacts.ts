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
const MAX_FORM_BYTES = 280_000;

/** Larger forms aren't downloaded: the phone only lists their executions. */
export const fitsWorkPackage = (form: RawFormSnapshot) => formSize(form).bytes <= MAX_FORM_BYTES;
