import { useEffect } from 'react';
import { inflect } from '../../../text/words/agreement';
import { usePortalWords } from '../../core/vocabulary/usePortalWords';
import { useIsTakingLong } from '../../core/widgets/loading/useCancellableWork';
import { showFailure, showSuccessNotice } from '../../core/widgets/notices/notice';
import { TargetFormDialog } from '../form/TargetFormDialog';
import { useTargetChoices } from '../targetQueries';
import type { TargetChanges } from './useTargetChanges';

interface TargetEditorProps {
  records: TargetChanges;
  /** The form of a new target was left. */
  onCancel?: () => void;
  /** With the new target's id, if the server has said it. */
  onCreated?: (id?: string) => void;
}

/** The form of the target that is being created or edited, with what it offers to choose from. */
export function TargetEditor({ records, onCancel, onCreated }: TargetEditorProps) {
  const { Target } = usePortalWords();
  const { edited, close, save } = records;
  const initial = edited?.record ?? null;
  const { classifications, responsibles, isLoading, failure } = useTargetChoices({
    targetId: initial?.id,
    enabled: edited !== null,
  });
  const isSlow = useIsTakingLong(isLoading);
  // the form can be used all the same, with less to choose from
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
        // in the list it may stand on any page
        showSuccessNotice(`${Target} “${values.nome}” ${inflect('criada', Target)} com sucesso.`);
        onCreated?.(saved?.id);
      }}
    />
  );
}
