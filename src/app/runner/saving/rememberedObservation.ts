/** The closing remark of an execution that is filled online, kept by this tab until the finish has carried it away. */
import { serverScopedKey } from '../../../boot/selectedServer';

const keyOf = (executionId: string) => serverScopedKey(`tovalin-exec-observation-${executionId}`);

/** A browser that forbids storage still has the text on its screen. */
function attempt<Result>(work: () => Result): Result | null {
  try {
    return work();
  } catch {
    return null;
  }
}

export function rememberObservation(executionId: string, text: string): void {
  attempt(() => sessionStorage.setItem(keyOf(executionId), text));
}

export const rememberedObservation = (executionId: string): string | null =>
  attempt(() => sessionStorage.getItem(keyOf(executionId)));

export function forgetObservation(executionId: string): void {
  attempt(() => sessionStorage.removeItem(keyOf(executionId)));
}
