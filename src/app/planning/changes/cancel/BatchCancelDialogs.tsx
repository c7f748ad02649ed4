/*
 * Picks from the state in `cancelling` which dialog of the batch cancellation to render, and keeps
 * no state of its own.
 */
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { BatchCancelDialog } from './BatchCancelDialog';
import { BatchCancelResultDialog } from './BatchCancelResultDialog';
import type { BatchCancelling } from './useBatchCancelling';

interface BatchCancelDialogsProps {
  cancelling: BatchCancelling;
  words: PortalWords;
}

export function BatchCancelDialogs({ cancelling, words }: BatchCancelDialogsProps) {
  const { selection, result } = cancelling;
  // The confirmation needs both its step and a selection. It is unmounted rather than hidden, so a
  // reason typed earlier isn't there when it opens again.
  return (
    <>
      {cancelling.isConfirming && selection && (
        <BatchCancelDialog
          chosen={selection.rows}
          words={words}
          isAnswerLost={cancelling.isAnswerLost}
          onAnswerLost={cancelling.noteLostAnswer}
          onClose={cancelling.goOnChoosing}
          onCancelled={cancelling.finish}
        />
      )}
      {result && <BatchCancelResultDialog result={result} words={words} onClose={cancelling.closeResult} />}
    </>
  );
}
