import { useRef } from 'react';
import {
  createSessionReplacedError,
  identifyCurrentSession,
  isCurrentSession,
  rejectIfSessionReplaced,
} from '../../../../client/session/requestSession';
import { showSuccessNotice, showWarningNotice } from '../../widgets/notices/notice';
import { useAuth } from '../authContext';

/**
 * For screens that change permissions, as users may change their own. `withSessionReload` waits for the request and
 * then reloads the session. `showOutcome` shows the result, once the screen is up to date.
 */
export function useSessionReload() {
  const { reloadSession } = useAuth();
  const isSessionUpToDate = useRef(true);

  return {
    /** `isOwn`: false if the change can't affect the current user's permissions. */
    async withSessionReload<Result>(request: Promise<Result>, isOwn = true): Promise<Result> {
      const { result, isSessionReloaded } = await reloadSessionAfterChange(
        request,
        isOwn ? reloadSession : undefined,
      );
      isSessionUpToDate.current = isSessionReloaded;
      return result;
    },

    showOutcome(text: string) {
      if (isSessionUpToDate.current) showSuccessNotice(text);
      else showWarningNotice(`${text} ${OWN_ACCESS_UNKNOWN_TEXT}`);
    },
  };
}

const OWN_ACCESS_UNKNOWN_TEXT =
  'A alteração foi salva, mas sua sessão não pôde ser atualizada agora. Recarregue a página para atualizar os acessos.';

interface SavedChange<Result> {
  result: Result;
  /** False if the change was saved, but the session couldn't be reloaded. */
  isSessionReloaded: boolean;
}

/** Waits for the change, then reloads the session. Cancelled if the session has ended or was replaced meanwhile. */
export async function reloadSessionAfterChange<Result>(
  change: Promise<Result>,
  reloadSession: () => Promise<unknown> = async () => {},
): Promise<SavedChange<Result>> {
  const requestSession = identifyCurrentSession();
  const result = await rejectIfSessionReplaced(change);
  const isSessionReloaded = await reloadSession().then(
    () => true,
    () => false,
  );
  if (!isCurrentSession(requestSession)) throw createSessionReplacedError();
  return { result, isSessionReloaded };
}
