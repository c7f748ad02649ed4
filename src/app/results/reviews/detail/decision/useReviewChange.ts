import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useState } from 'react';
import { answerForAsker } from '../../../../../client/session/asker';
import type { ReviewRecord } from '../../../../../form/records/reviewRecords';
import { REVIEW_STATUSES, statusLabel } from '../../../../../form/statuses';
import { agree, phrase } from '../../../../../text/words/agreement';
import { renew } from '../../../../core/renew';
import type { PortalWords } from '../../../../core/vocabulary/portalWords';
import { showSuccessNotice, showWarningNotice } from '../../../../core/widgets/notices/notice';
import { useIsShown } from '../../../../core/widgets/useIsShown';
import { isOpenReview } from '../../openReviews';
import { reviewName } from './ReviewBox';

export interface ReviewChange {
  review: ReviewRecord;
  words: PortalWords;
  onClose: () => void;
}

/**
 * Sends a dialog's change of the review; the screen and all lists show then what has become of it. `overText` tells why
 * there is nothing left to change: the dialog closes with it, unless it holds a text that would be lost.
 */
export function useReviewChange({ review, words, onClose }: ReviewChange, text = '') {
  const { id, execucao_id, rodada, status } = review;
  const cache = useQueryClient();
  const isShown = useIsShown();
  const [isSending, setIsSending] = useState(false);
  const [openedRound] = useState(rodada);

  let overText = '';
  if (!isSending && !isOpenReview(status)) {
    // somebody else was faster, or only the answer got lost
    const now = statusLabel(REVIEW_STATUSES, status);
    overText = `${phrase('A', words.review)} não está mais em aberto. Status atual: ${now}.`;
  } else if (!isSending && rodada !== openedRound) {
    // a colleague has sent it back, and it has come again with answers that nobody here has read
    overText = correctedText(words);
  }
  const isLost = text !== '' && text !== review.comentario;
  const closes = overText !== '' && !isLost;
  const giveUp = useEffectEvent(() => {
    showWarningNotice(overText);
    onClose();
  });
  useEffect(() => {
    if (closes) giveUp();
  }, [closes]);

  async function send(request: Promise<unknown>, doneText: string) {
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
    // on the next review's page it would be taken for that one's
    showSuccessNotice(isShown() ? doneText : `${reviewName(review)}: ${doneText}`);
    if (isShown()) onClose();
  }

  return { send, overText };
}

/** Nobody decides on answers that they haven't read. */
export const correctedText = ({ execution }: PortalWords) =>
  `${phrase('A', execution)} foi ${agree('corrigida', execution)} nesse meio-tempo. Confira as novas respostas.`;
