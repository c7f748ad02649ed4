import { isSameSession, sessionGenerationOf } from '../../../client/sessionGeneration';
import { replacedSession } from '../../../client/sessionRefresh';
import { SessionStore } from '../../../client/sessionStore';

/**
 * For changes to one's own account. When somebody else has signed in while the answer was on its way, it is
 * dropped like that to a cancelled request: it would change or end the wrong person's session.
 */
export async function answerForAsker<Answer>(request: Promise<Answer>): Promise<Answer> {
  const asker = sessionGenerationOf(SessionStore.get());
  const answer = await request;
  if (!asker || !isSameSession(SessionStore.get(), asker)) throw replacedSession();
  return answer;
}
