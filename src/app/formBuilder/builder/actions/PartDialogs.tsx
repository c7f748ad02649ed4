import { useState } from 'react';
import { phrase } from '../../../../text/words/agreement';
import { usePortalWords } from '../../../core/vocabulary/usePortalWords';
import { ConfirmDialog } from '../../../core/widgets/dialogs/ConfirmDialog';
import type { BuilderPart } from '../builderItems';
import { copyMaking, type Making } from './partMaking';

const KINDS = { section: 'seção', question: 'pergunta' };

interface PartDialogProps {
  part: BuilderPart;
  onClose: () => void;
  onStopWaiting: () => void;
}

interface DuplicatePartDialogProps extends PartDialogProps {
  make: (kind: BuilderPart['kind'], making: Making) => Promise<boolean>;
}

export function DuplicatePartDialog({ part, make, onClose, onStopWaiting }: DuplicatePartDialogProps) {
  const { kind, name } = part;
  const [making] = useState(() => copyMaking(part));
  return (
    <ConfirmDialog
      open
      title={`Duplicar ${KINDS[kind]}?`}
      message={
        kind === 'section'
          ? `Será criada uma cópia da seção “${name}”, incluindo suas perguntas e opções.`
          : `Será criada uma cópia da pergunta “${name}” no final desta seção.`
      }
      confirmText={`Duplicar ${KINDS[kind]}`}
      confirmColor="primary"
      onCancel={onClose}
      onStopWaiting={onStopWaiting}
      onConfirm={() => make(kind, making)}
    />
  );
}

interface DeletePartDialogProps extends PartDialogProps {
  onConfirm: () => Promise<unknown>;
}

export function DeletePartDialog({ part, onConfirm, onClose, onStopWaiting }: DeletePartDialogProps) {
  const { kind, name } = part;
  const fromForm = phrase('da', usePortalWords().form);
  return (
    <ConfirmDialog
      open
      title={`Excluir ${KINDS[kind]}?`}
      message={
        kind === 'section'
          ? `A seção “${name}” e todas as suas perguntas serão removidas ${fromForm}.`
          : `A pergunta “${name}” será removida ${fromForm}.`
      }
      confirmText={`Excluir ${KINDS[kind]}`}
      onCancel={onClose}
      onStopWaiting={onStopWaiting}
      onConfirm={onConfirm}
    />
  );
}
