import { useEffect } from 'react';
import { inflect } from '../../../text/words/agreement';
import { usePortalWords } from '../../core/vocabulary/usePortalWords';
import { useIsTakingLong } from '../../core/widgets/loading/useCancellableWork';
import { showFailure, showSuccessNotice } from '../../core/widgets/notices/notice';
import { TargetFormDialog } from '../form/TargetFormDialog';
import { useTargetFormOptions } from '../targetQueries';
import type { TargetActions } from './useTargetActions';

interface TargetEditorProps {
  records: TargetActions;
  /** Called when the form of a new target is closed without saving. */
  onCancel?: () => void;
  /** Receives the new target's id, if the server's response contains it. */
  onCreated?: (id?: string) => void;
}

/** Form to create or edit a target. Loads the options of its fields. */
export function TargetEditor({ records, onCancel, onCreated }: TargetEditorProps) {
  const { Target } = usePortalWords();
  const { edited, close, save } = records;
  const initial = edited?.record ?? null;
  const { classifications, responsibles, isLoading, failure } = useTargetFormOptions({
    targetId: initial?.id,
    enabled: edited !== null,
  });
  const isSlow = useIsTakingLong(isLoading);
  // only a notice, as the form also works with fewer options
  useEffect(() => {
    if (failure) showFailure(failure);
  }, [failure]);

  return (
    <TargetFormDialog
      open={edited !== null}
      initial={initial}
      classifications={classifications}
      responsibles={responsibles}
      busy={isLoading && !isSlow}
      onClose={() => {
        close();
        if (!initial) onCancel?.();
      }}
      onSave={async (values) => {
        const saved = await save(values);
        if (initial) return;
        // the new target may be on another page of the list, so a notice confirms it
        showSuccessNotice(`${Target} “${values.nome}” ${inflect('criada', Target)} com sucesso.`);
        onCreated?.(saved?.id);
      }}
    />
  );
}
