import { isCancel } from 'axios';
import { errorText } from '../../../../client/errors';
import { mayRequestHaveSucceeded } from '../../../../client/mayRequestHaveSucceeded';
import { formValueFingerprint, isFormDirty } from '../edits/edits';
import { waitForDataBeforeSave } from '../refetchBeforeSave';

/**
 * Makes `create` create each record only once: if no response came and the user saves again, it returns the record that
 * the first request has created. Changed values would create a second record, so the error message tells the user to
 * check the list first.
 */
export function preventDuplicateCreation<Values, Row>(
  create: (values: Values) => Promise<Row>,
  findCreated: (values: Values) => Promise<Row | undefined>,
): (values: Values) => Promise<Row> {
  const unconfirmed = new Set<string>();

  return async (values) => {
    const content = formValueFingerprint(values);
    const existing = unconfirmed.has(content) ? await waitForDataBeforeSave(findCreated(values)) : undefined;
    unconfirmed.add(content);
    try {
      const row = existing ?? (await create(values));
      // from now on, saving the same values creates another record
      unconfirmed.delete(content);
      return row;
    } catch (failure) {
      if (!mayRequestHaveSucceeded(failure)) unconfirmed.delete(content);
      throw withRetryAdvice(failure, 'Se mudar algo antes, confira na lista se o registro já existe.');
    }
  };
}

/**
 * Adds to an error what the user should check before trying again, if the server may have done the work nevertheless.
 */
export function withRetryAdvice(failure: unknown, advice: string): unknown {
  if (isCancel(failure) || !mayRequestHaveSucceeded(failure)) return failure;
  return new Error(`${errorText(failure)} ${advice}`, { cause: failure });
}

export function wasRecordCreatedWithValues(stored: object, values: object): boolean {
  return !isFormDirty(stored, trimTextValues(values));
}

/** Trims texts, as the server does when it stores them. */
export function trimTextValues<Values extends object>(values: Values): Values {
  const stored = Object.entries(values).map(([name, value]) => [
    name,
    typeof value === 'string' ? value.trim() : value,
  ]);
  return Object.fromEntries(stored) as Values;
}
