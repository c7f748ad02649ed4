import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useState } from 'react';
import { answerForAsker } from '../../../../../client/session/asker';
import type { ReviewRecord } from '../../../../../form/records/reviewRecords';
import { REVIEW_STATUSES, statusLabel } from '../../../../../form/statuses';
import { agree, phrase } from '../../../../../text/words/agreement';
import { renew } from '../../../../core/cacheKeys';
import type { PortalWords } from '../../../../core/vocabulary/portalWords';
import { showSuccessNotice, showWarningNotice } from '../../../../core/widgets/notices/notice';
import { roundOf } from '../../../answers/reportContent';
import { isOpenReview } from '../../openReviews';

export interface ReviewChange {
  review: ReviewRecord;
  words: PortalWords;
  onClose: () => void;
}

/** Sends a dialog's change of the review; the screen and all lists show then what has become of it. */
export function useReviewChange({ review, words, onClose }: ReviewChange) {
  const { id, execucao_id, status } = review;
  const cache = useQueryClient();
  const [isSending, setIsSending] = useState(false);

  // somebody else was faster, or only the answer got lost: there is nothing left to change
  const isClosed = !isOpenReview(status);
  // a colleague has sent it back, and it has come again with answers that nobody here has read
  const [openedRound] = useState(roundOf(review));
  const isOver = !isSending && (isClosed || roundOf(review) !== openedRound);
  const giveUp = useEffectEvent(() => {
    const now = statusLabel(REVIEW_STATUSES, status);
    showWarningNotice(
      isClosed
        ? `${phrase('A', words.review)} não está mais em aberto. Status atual: ${now}.`
        : `${phrase('A', words.execution)} foi ${agree('corrigida', words.execution)} nesse meio-tempo. Confira as novas respostas.`,
    );
    onClose();
  });
  useEffect(() => {
    if (isOver) giveUp();
  }, [isOver]);

  return async (request: Promise<unknown>, doneText: string) => {
    const renewAll = () =>
      Promise.all([renew(cache, 'review', [id]), renew(cache, 'execution', [execucao_id])]);
    setIsSending(true);
    try {
      await answerForAsker(request);
    } catch (failure) {
      setIsSending(false);
      void renewAll();
      throw failure;
    }
    await renewAll();
    showSuccessNotice(doneText);
    onClose();
  };
}
