import type { NomenclatureModel } from '../../../client/records/portal';
import type {
  ClassificationRecord,
  ResponsibleCandidate,
  TargetRecord,
} from '../../../client/records/target';
import { EditorDialog } from '../../core/widgets/dialogs/EditorDialog';

export interface TargetFormDialogProps {
  /** Null creates one. */
  initial: TargetRecord | null;
  classifications: ClassificationRecord[];
  responsibles: ResponsibleCandidate[];
  nomenclaturas: NomenclatureModel;
  /** Work that the form has to wait for. */
  busy?: boolean;
  onClose: () => void;
  /** Rejects when the target could not be saved. */
  onSave: (values: unknown) => Promise<void>;
}

/** Stands where the form of a target will be. */
export function TargetFormDialogMount({ open, ...dialog }: TargetFormDialogProps & { open: boolean }) {
  const { initial, nomenclaturas, busy, onClose } = dialog;
  const word = nomenclaturas.alvo.singular;
  return (
    open && (
      <EditorDialog
        title={`${initial ? 'Editar' : 'Criar'} ${word}`}
        dirty={false}
        busy={busy}
        validate={() => null}
        onSave={onClose}
        onClose={onClose}
      >
        Este formulário ainda não está disponível.
      </EditorDialog>
    )
  );
}
