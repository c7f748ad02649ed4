/**
 * Results that other versions of the shell return in another form, for `window.phone.respondInOtherWays`. The changes
 * are written by hand, independently of the pages' types, to find where the pages require too much.
 */
import type { TovalinOfflinePlugin } from '../../src/native/tovalinOffline';

type ResultOf<Operation> = Operation extends (...call: never[]) => Promise<infer Result> ? Result : never;

const toOtherPermissionStatus = ({ status }: { status: string }) => ({
  status: status === 'prompt' ? 'prompt-with-rationale' : status,
});

const RESULT_VARIANTS: {
  [Name in keyof TovalinOfflinePlugin]?: (result: ResultOf<TovalinOfflinePlugin[Name]>) => object;
} = {
  beginAuthorization: ({ devicePublicKey: spki, ...request }) => ({ ...request, devicePublicKey: { spki } }),
  proveAuthorization: ({ challengeId, ...proof }) => ({ challengeId, proof }),
  unlock: ({ expiresAt: _, ...record }) => record,
  getNotificationPermissionStatus: toOtherPermissionStatus,
  requestNotificationPermission: toOtherPermissionStatus,
};

type Operations = Record<string, (call: never) => Promise<unknown>>;

export function withVariantResults(operations: Operations, isWanted: () => boolean): Operations {
  const changes: Partial<Record<string, (result: never) => object>> = RESULT_VARIANTS;
  const changed = Object.entries(operations).map(([name, operation]) => {
    const change = changes[name];
    if (!change) return [name, operation] as const;
    const changedOperation = async (call: never) => {
      const result = await operation(call);
      return isWanted() ? change(result as never) : result;
    };
    return [name, changedOperation] as const;
  });
  return Object.fromEntries(changed);
}
