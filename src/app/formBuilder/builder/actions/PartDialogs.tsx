/*
 * Asks the user to confirm before a section or question is duplicated or deleted. Both dialogs are
 * open for as long as they are mounted, so the caller shows and hides them by rendering them. They
 * differ in what confirming does: duplicating passes a prepared creator to `createPart`, while
 * deleting leaves the work to `onConfirm`.
 */
import { useState } from 'react';
import { phrase } from '../../../../text/words/agreement';
import { usePortalWords } from '../../../core/vocabulary/usePortalWords';
import { ConfirmDialog } from '../../../core/widgets/dialogs/ConfirmDialog';
import type { SectionOrQuestion } from '../builderItems';
import { type FormPartCreator, prepareSectionOrQuestionCopy } from './partCreators';

const KIND_NAMES = { section: 'seção', question: 'pergunta' };

interface PartDialogProps {
  part: SectionOrQuestion;
  onClose: () => void;
  onStopWaiting: () => void;
}

interface DuplicateFormPartDialogProps extends PartDialogProps {
  createPart: (kind: SectionOrQuestion['kind'], creator: FormPartCreator) => Promise<boolean>;
}

export function DuplicateSectionOrQuestionDialog({
  part,
  createPart,
  onClose,
  onStopWaiting,
}: DuplicateFormPartDialogProps) {
  const { kind, name } = part;
  // Prepared once, in the state initialiser, because the creator remembers which parts of the copy
  // the server already has. A new one on each render would forget them, and confirming again after
  // a failure would create duplicates. A later change of `part` doesn't reach it, so another part
  // needs a newly mounted dialog.
  const [creator] = useState(() => prepareSectionOrQuestionCopy(part));
  return (
    <ConfirmDialog
      open
      title={`Duplicar ${KIND_NAMES[kind]}?`}
      message={
        kind === 'section'
          ? `Será criada uma cópia da seção “${name}”, incluindo suas perguntas e opções.`
          : `Será criada uma cópia da pergunta “${name}” no final desta seção.`
      }
      confirmText={`Duplicar ${KIND_NAMES[kind]}`}
      confirmColor="primary"
      onCancel={onClose}
      onStopWaiting={onStopWaiting}
      onConfirm={() => createPart(kind, creator)}
    />
  );
}

interface DeleteFormPartDialogProps extends PartDialogProps {
  onConfirm: () => Promise<unknown>;
}

export function DeleteSectionOrQuestionDialog({
  part,
  onConfirm,
  onClose,
  onStopWaiting,
}: DeleteFormPartDialogProps) {
  const { kind, name } = part;
  const fromForm = phrase('da', usePortalWords().form);
  return (
    <ConfirmDialog
      open
      title={`Excluir ${KIND_NAMES[kind]}?`}
      message={
        kind === 'section'
          ? `A seção “${name}” e todas as suas perguntas serão removidas ${fromForm}.`
          : `A pergunta “${name}” será removida ${fromForm}.`
      }
      confirmText={`Excluir ${KIND_NAMES[kind]}`}
      onCancel={onClose}
      onStopWaiting={onStopWaiting}
      onConfirm={onConfirm}
    />
  );
}
