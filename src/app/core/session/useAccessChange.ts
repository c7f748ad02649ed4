import { useRef } from 'react';
import { showSuccessNotice, showWarningNotice } from '../widgets/notices/notice';
import { followAccessChange, OWN_ACCESS_UNKNOWN_TEXT } from './accessChanges';
import { useAuth } from './authContext';

/**
 * For screens on which people change who may do what: some of these changes touch those who make them. `send` wraps the
 * request, and `tellDone` says how it went, once everything that follows from the change is on the screen.
 */
export function useAccessChange() {
  const { session, reloadSession } = useAuth();
  const isOwnAccessKnown = useRef(true);

  return {
    /** `userId` is whose access is changed, where it is that of one person. */
    async send<Answer>(request: Promise<Answer>, userId = session?.user.id): Promise<Answer> {
      const isOwn = userId === session?.user.id;
      const { answer, isFollowed } = await followAccessChange(request, isOwn ? reloadSession : undefined);
      isOwnAccessKnown.current = isFollowed;
      return answer;
    },

    tellDone(text?: string) {
      if (!isOwnAccessKnown.current) showWarningNotice(OWN_ACCESS_UNKNOWN_TEXT);
      else if (text) showSuccessNotice(text);
    },
  };
}
