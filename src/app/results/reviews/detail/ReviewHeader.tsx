/*
 * Renders the top of the review screen: the back button, the status chips, the button for changing
 * the reviewer, the title and a line that identifies the execution. Its only state is whether the
 * reviewer dialog is open; leaving is left to the parent.
 */
import ArrowBackIcon from '@mui/icons-material/ArrowBack';
import { Button, Stack, Typography } from '@mui/material';
import { useState } from 'react';
import type { ReviewRecord } from '../../../../form/records/reviewRecords';
import { formatExecutionNumber } from '../../../../text/executionNumbers';
import { phrase } from '../../../../text/words/agreement';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { ReviewStatusChips } from '../ReviewStatusChips';
import { ReviewerChangeDialog } from './decision/ReviewerChangeDialog';

interface ReviewHeaderProps {
  review: ReviewRecord;
  words: PortalWords;
  /** Whether the user may assign another reviewer. */
  canReassign: boolean;
  /**
   * Called on each click of the back button. ReviewScreen passes a callback that goes through
   * requestExit first, so this component must not navigate by itself.
   */
  onLeave: () => void;
}

export function ReviewHeader({ review, words, canReassign, onLeave }: ReviewHeaderProps) {
  // The dialog is mounted only while this is true, so whatever state it holds is dropped on
  // closing.
  const [isReassigning, setIsReassigning] = useState(false);
  // Empty names are filtered out before joining, so a missing formulario_nome leaves the ID and
  // alvo_nome with a single " · " between them.
  const about = [
    `ID ${formatExecutionNumber(review.numero_execucao)}`,
    review.formulario_nome,
    review.alvo_nome,
  ];
  return (
    <div>
      <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap', alignItems: 'center', mb: 1 }}>
        <Button startIcon={<ArrowBackIcon />} onClick={onLeave}>
          Voltar para {words.reviews}
        </Button>
        <Stack direction="row" useFlexGap spacing={1} sx={STATUS_AND_ACTIONS}>
          <ReviewStatusChips review={review} />
          {canReassign && (
            <Button variant="outlined" onClick={() => setIsReassigning(true)}>
              Alterar revisor
            </Button>
          )}
        </Stack>
      </Stack>
      <Typography component="h1" variant="h4" sx={{ fontWeight: 800, overflowWrap: 'anywhere' }}>
        {words.Review} {phrase('da', words.execution)}
      </Typography>
      <Typography color="textSecondary">{about.filter(Boolean).join(' · ')}</Typography>
      {isReassigning && (
        <ReviewerChangeDialog review={review} words={words} onClose={() => setIsReassigning(false)} />
      )}
    </div>
  );
}

/** Right-aligned, even when wrapped below the back button. */
const STATUS_AND_ACTIONS = { flexWrap: 'wrap', alignItems: 'center', justifyContent: 'flex-end', ml: 'auto' };
