/*
 * Takes the review id from the route, loads the review and its submitted execution, and shows a
 * loader, a failure with a retry block, or the review screen. The screen opens once the submitted
 * content has arrived and from then on depends only on the review's data.
 */
import { Button } from '@mui/material';
import { useState } from 'react';
import { useParams } from 'react-router';
import { errorText } from '../../../../client/errors';
import { phrase } from '../../../../text/words/agreement';
import { useReturnToList } from '../../../core/routes/addresses/useReturnToList';
import { usePortalWords } from '../../../core/vocabulary/usePortalWords';
import { CenteredLoader } from '../../../core/widgets/loading/CenteredLoader';
import { QueryFailure } from '../../../core/widgets/loading/QueryFailure';
import { ReviewScreen } from './ReviewScreen';
import { useReview } from './useReview';

/** Page of one review: the submitted answers, the reviewer's notes and the decision. */
export function ReviewDetailPage() {
  const { id = '' } = useParams();
  // The key remounts the loader when the route changes to another review, so isOpen starts at
  // false again.
  return <ReviewLoader key={id} id={id} />;
}

function ReviewLoader({ id }: { id: string }) {
  const words = usePortalWords();
  const leave = useReturnToList('/execucoes/revisoes');
  const { review, submitted } = useReview(id);
  // the screen stays open if a new round fails to load, as it may hold unsaved text
  const [isOpen, setIsOpen] = useState(false);
  // Setting state during rendering makes React render again at once, and the isOpen check keeps
  // this from looping. Nothing sets it back to false.
  if (submitted.content && !isOpen) setIsOpen(true);
  if (review.data && isOpen) {
    return <ReviewScreen review={review.data} {...{ submitted, words }} onLeave={leave} />;
  }
  // Checked only while the screen is closed. If both queries failed, the review's error is the one
  // shown.
  const failed = [review, submitted.structure].find(({ isError }) => isError);
  if (!failed) {
    const text = `Carregando ${words.review} ${phrase('da', words.execution)}...`;
    return <CenteredLoader message={text} />;
  }
  return (
    <>
      <QueryFailure
        query={failed}
        text={`Não foi possível carregar ${phrase('esta', words.review)}. ${errorText(failed.error)}`}
        sx={{ mb: 2 }}
      />
      <Button onClick={leave}>Voltar para {words.reviews}</Button>
    </>
  );
}
