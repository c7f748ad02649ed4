import type { PlanningWords } from '../../planningWords';
import { BatchCancelDialog } from './BatchCancelDialog';
import { BatchCancelResultDialog } from './BatchCancelResultDialog';
import type { BatchCancelling } from './useBatchCancelling';

interface BatchCancelDialogsProps {
  cancelling: BatchCancelling;
  words: PlanningWords;
}

export function BatchCancelDialogs({ cancelling, words }: BatchCancelDialogsProps) {
  const { selection, isConfirming, goOnChoosing, result, finish, closeResult } = cancelling;
  return (
    <>
      {isConfirming && selection && (
        <BatchCancelDialog ids={selection.ids} words={words} onClose={goOnChoosing} onCancelled={finish} />
      )}
      {result && <BatchCancelResultDialog result={result} words={words} onClose={closeResult} />}
    </>
  );
}
