import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useState } from 'react';
import { rejectIfSessionReplaced } from '../../../../../client/session/requestSession';
import type { ReviewRecord } from '../../../../../form/records/reviewRecords';
import { getStatusLabel, REVIEW_STATUSES } from '../../../../../form/statuses';
import { inflect, phrase } from '../../../../../text/words/agreement';
import { invalidateQueriesAfterChange } from '../../../../core/saving/invalidateQueriesAfterChange';
import type { PortalWords } from '../../../../core/vocabulary/portalWords';
import { showSuccessNotice, showWarningNotice } from '../../../../core/widgets/notices/notice';
import { useIsMounted } from '../../../../core/widgets/useIsMounted';
import { isOpenReview } from '../../openReviews';
import { formatReviewId } from './ReviewInfoBox';

export interface ReviewChangeProps {
  review: ReviewRecord;
  words: PortalWords;
  onClose: () => void;
}

interface ReviewChangeOptions {
  /** Text typed in the dialog, which closing would lose. */
  text?: string;
  doneText: string;
  /** Whether the review already has this change: an earlier attempt succeeded, but its response was lost. */
  isDone: boolean;
}

/**
 * Sends a dialog's change, then reloads the review and all lists. If the review can't be changed any more,
 * `outdatedText` says why, and the dialog closes unless typed text would be lost.
 */
export function useSendReviewChange(
  change: ReviewChangeProps,
  { text = '', doneText, isDone }: ReviewChangeOptions,
) {
  const { review, words, onClose } = change;
  const { id, execucao_id, rodada } = review;
  const cache = useQueryClient();
  const isShown = useIsMounted();
  const [isSending, setIsSending] = useState(false);
  const [openedRound] = useState(rodada);

  const outdatedText = isSending ? '' : explainOutdatedReview(review, openedRound, words);
  const isLost = text !== '' && text !== review.comentario;
  const closes = !isSending && (isDone || (outdatedText !== '' && !isLost));
  const closeWithNotice = useEffectEvent(() => {
    if (isDone) showSuccessNotice(doneText);
    else showWarningNotice(outdatedText);
    onClose();
  });
  useEffect(() => {
    if (closes) closeWithNotice();
  }, [closes]);

  async function send(request: Promise<unknown>) {
    const invalidateAll = () =>
      Promise.all([
        invalidateQueriesAfterChange(cache, 'review', [id]),
        invalidateQueriesAfterChange(cache, 'execution', [execucao_id]),
      ]);
    setIsSending(true);
    try {
      await rejectIfSessionReplaced(request);
    } catch (failure) {
      setIsSending(false);
      void invalidateAll();
      throw failure;
    }
    await invalidateAll();
    // names the review, as the user may already be looking at another one
    showSuccessNotice(isShown() ? doneText : `${formatReviewId(review)}: ${doneText}`);
    if (isShown()) onClose();
  }

  return { send, outdatedText };
}

/** Explains why a review opened in `openedRound` can't be changed any more; empty if it can. */
export function explainOutdatedReview(
  { status, rodada }: ReviewRecord,
  openedRound: number,
  words: PortalWords,
): string {
  if (!isOpenReview(status)) {
    const now = getStatusLabel(REVIEW_STATUSES, status);
    return `${phrase('A', words.review)} não está mais em aberto. Status atual: ${now}.`;
  }
  // a colleague returned the execution and the worker submitted it again: the new answers must be read first
  return rodada === openedRound ? '' : explainCorrectedExecution(words);
}

const explainCorrectedExecution = ({ execution }: PortalWords) =>
  `${phrase('A', execution)} foi ${inflect('corrigida', execution)} nesse meio-tempo. Confira as novas respostas.`;
