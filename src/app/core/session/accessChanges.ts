import { answerForAsker, isStillHere, presentAsker, replacedSession } from '../../../client/session/asker';

export const OWN_ACCESS_UNKNOWN_TEXT =
  'A alteração foi salva, mas sua sessão não pôde ser atualizada agora. Recarregue a página para atualizar os acessos.';

interface FollowedChange<Answer> {
  answer: Answer;
  /** False when the change is made, but the session doesn't know of it yet. */
  isFollowed: boolean;
}

/**
 * Ends when the change is made and the session knows what its user may do now. Where that has ended the session, or
 * somebody else is signed in by then, the work that waits for it is over: it is cancelled.
 */
export async function followAccessChange<Answer>(
  change: Promise<Answer>,
  reloadSession: () => Promise<unknown> = async () => {},
): Promise<FollowedChange<Answer>> {
  const asker = presentAsker();
  const answer = await answerForAsker(change);
  const isFollowed = await reloadSession().then(
    () => true,
    () => false,
  );
  if (!isStillHere(asker)) throw replacedSession();
  return { answer, isFollowed };
}
