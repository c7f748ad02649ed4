import type { Caller } from '../../access';
import { conflict } from '../../http/failures';

/** Does the work for the first request under a key; every other one gets the same result. */
export async function once<Result>(
  { portal, account }: Caller,
  key: string,
  digest: string,
  work: () => Result | Promise<Result>,
): Promise<{ result: Result; isRepeated: boolean }> {
  const ownKey = `${account.id} ${key}`;
  const known = portal.pedidos_conhecidos.get(ownKey);
  if (known) {
    if (known.digest !== digest) throw conflict('Esta chave já foi usada para outra solicitação.');
    return { result: (await known.result) as Result, isRepeated: true };
  }
  const result = Promise.resolve().then(work);
  portal.pedidos_conhecidos.set(ownKey, { digest, result });
  // what has failed may be tried again
  result.catch(() => portal.pedidos_conhecidos.delete(ownKey));
  return { result: await result, isRepeated: false };
}
