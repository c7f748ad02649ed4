import { isCancel } from 'axios';
import { normaliseError } from '../../../../client/errors';
import { mayHaveArrived } from '../../../../client/mayHaveArrived';

/**
 * To be caught with, where the server can't tell a second try from a second wish: whoever only tries again when the
 * answer got lost has two. The list is read anew, and shows the first. `made` is what was to be made, with its article.
 */
export const leadToList =
  (made: string) =>
  (failure: unknown): never => {
    if (isCancel(failure) || !mayHaveArrived(failure)) throw failure;
    const { isNetworkError, message } = normaliseError(failure);
    const what = isNetworkError ? 'A conexão caiu antes da resposta.' : message;
    throw new Error(`${what} Confira na lista se ${made} já existe.`, { cause: failure });
  };
