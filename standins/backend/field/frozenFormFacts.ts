import type { FormSnapshot } from '../../../src/form/records/formRecords';
import { digestOf } from './digest';

/** Worked out once for each form: a frozen one never changes, and thousands of executions share it. */
export function onceForEachForm<Fact>(find: (form: FormSnapshot) => Fact): (form: FormSnapshot) => Fact {
  const known = new WeakMap<FormSnapshot, { fact: Fact }>();
  return (form) => {
    const { fact } = known.get(form) ?? { fact: find(form) };
    known.set(form, { fact });
    return fact;
  };
}

export const formDigest = onceForEachForm(digestOf);

/** Of the form's JSON. */
export const formSize = onceForEachForm((form) => {
  const json = JSON.stringify(form);
  return { characters: json.length, bytes: Buffer.byteLength(json) };
});

/** Half a page of the work package, as form and sections both travel on it. */
const LARGEST_BYTES = 280_000;

/** A form that is larger than any page stays here, and its executions are only listed on the phone. */
export const canTravel = (form: FormSnapshot) => formSize(form).bytes <= LARGEST_BYTES;
