import type { RawFormSnapshot } from '../../../src/form/records/formRecords';
import { memoiseByObject } from '../../../src/text/data/memoiseByObject';
import { digestOf } from './digest';

export const formDigest = memoiseByObject<RawFormSnapshot, string>(digestOf);

/** Size of the form as JSON, in bytes. */
export const formSize = memoiseByObject((form: RawFormSnapshot) => Buffer.byteLength(JSON.stringify(form)));

/** Limit for a form to fit on one page of the work package, which includes its sections twice. */
const MAX_FORM_BYTES = 280_000;

/** Larger forms aren't downloaded: the phone only lists their executions. */
export const fitsWorkPackage = (form: RawFormSnapshot) => formSize(form) <= MAX_FORM_BYTES;
