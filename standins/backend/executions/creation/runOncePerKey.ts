import type { Caller } from '../../access';
import { conflict } from '../../http/failures';

/** Runs `work` for the first request with an idempotency key; repeated requests get the same result. */
export async function runOncePerKey<Result>(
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
  // a failed request can be repeated with the same key
  result.catch(() => portal.pedidos_conhecidos.delete(ownKey));
  return { result: await result, isRepeated: false };
}
