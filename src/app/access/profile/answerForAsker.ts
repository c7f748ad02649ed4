import { isSameSession, sessionGenerationOf } from '../../../client/session/sessionGeneration';
import { replacedSession } from '../../../client/session/sessionRefresh';
import { SessionStore } from '../../../client/session/sessionStore';

/**
 * For changes to one's own account. Somebody else may have signed in while the answer was on its way, and it
 * would change or end their session: it is dropped, as if the request had been cancelled.
 */
export async function answerForAsker<Answer>(request: Promise<Answer>): Promise<Answer> {
  const asker = sessionGenerationOf(SessionStore.get());
  const answer = await request;
  if (!asker || !isSameSession(SessionStore.get(), asker)) throw replacedSession();
  return answer;
}
