import { useRef } from 'react';
import {
  currentRequestSession,
  isCurrentSession,
  replacedSession,
  responseForSameSession,
} from '../../../../client/session/requestSession';
import { showSuccessNotice, showWarningNotice } from '../../widgets/notices/notice';
import { useAuth } from '../authContext';

/**
 * For screens on which people change who may do what: some of these changes touch those who make them. `follow` is given
 * the request that is under way, and `tellDone` says how it went, once everything that follows from it is on the screen.
 */
export function useAccessChange() {
  const { reloadSession } = useAuth();
  const isOwnAccessKnown = useRef(true);

  return {
    /** `isOwn` is false where it can't be the user's own access that changes. */
    async follow<Result>(request: Promise<Result>, isOwn = true): Promise<Result> {
      const { result, isFollowed } = await followAccessChange(request, isOwn ? reloadSession : undefined);
      isOwnAccessKnown.current = isFollowed;
      return result;
    },

    tellDone(text: string) {
      if (isOwnAccessKnown.current) showSuccessNotice(text);
      else showWarningNotice(`${text} ${OWN_ACCESS_UNKNOWN_TEXT}`);
    },
  };
}

const OWN_ACCESS_UNKNOWN_TEXT =
  'A alteração foi salva, mas sua sessão não pôde ser atualizada agora. Recarregue a página para atualizar os acessos.';

interface FollowedChange<Result> {
  result: Result;
  /** False when the change is made, but the session doesn't know of it yet. */
  isFollowed: boolean;
}

/**
 * Ends when the change is made and the session knows what its user may do now. Where that has ended the session, or
 * somebody else is signed in by then, the work that waits for it is over: it is cancelled.
 */
export async function followAccessChange<Result>(
  change: Promise<Result>,
  reloadSession: () => Promise<unknown> = async () => {},
): Promise<FollowedChange<Result>> {
  const requestSession = currentRequestSession();
  const result = await responseForSameSession(change);
  const isFollowed = await reloadSession().then(
    () => true,
    () => false,
  );
  if (!isCurrentSession(requestSession)) throw replacedSession();
  return { result, isFollowed };
}
