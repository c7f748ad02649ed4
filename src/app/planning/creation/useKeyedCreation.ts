import { isCancel } from 'axios';
import { useState } from 'react';
import { errorText } from '../../../client/errors';
import { mayHaveArrived } from '../../../client/mayHaveArrived';
import { RequestKeys } from '../../core/grid/records/RequestKeys';

/**
 * Sends a creation with the key by which the server knows it again: whoever tries again because its answer was lost has
 * it once. What was changed before is another creation, so people are told to look first. `made` is what is created, with
 * its article; `lasting` are keys that outlive the page.
 */
export function useKeyedCreation(made: string, lasting?: RequestKeys) {
  const [keys] = useState(() => lasting ?? new RequestKeys());
  return async <Answer>(creation: object, send: (key: string) => Promise<Answer>): Promise<Answer> => {
    try {
      return await keys.under(creation, send);
    } catch (failure) {
      if (isCancel(failure) || !mayHaveArrived(failure)) throw failure;
      const advice = `Se mudar algo antes, confira na lista se ${made} já existe.`;
      throw new Error(`${errorText(failure)} ${advice}`, { cause: failure });
    }
  };
}
