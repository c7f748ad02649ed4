/*
 * Asks for a reason and a typed confirmation word before a user is blocked on the whole platform.
 * The form hook holds both values, and the dialog passes them to `onSave` without calling the
 * server itself.
 */
import { TextField, Typography } from '@mui/material';
import type { GlobalIdentity } from '../../../../client/records/people/globalIdentity';
import { useRecordForm } from '../../../core/saving/edits/useRecordForm';
import { EditorDialog } from '../../../core/widgets/dialogs/EditorDialog';
import { ConfirmationWordField } from '../../shared/ConfirmationWordField';
import { UserPanel } from '../../shared/UserPanel';
import { portalCountText } from '../identityTexts';

interface BlockUserDialogProps {
  identity: GlobalIdentity;
  onClose: () => void;
  /**
   * Receives both texts as typed. Trimming serves just to decide whether saving is possible.
   */
  onSave: (reason: string, confirmation: string) => unknown;
}

/** Blocks a user in all Portals at once. */
export function BlockUserDialog({ identity, onClose, onSave }: BlockUserDialogProps) {
  const form = useRecordForm({ motivo: '', confirmacao: '' });
  // Saving needs a reason that is not blank and the exact word in capitals: " BLOQUEAR " with
  // spaces around it is accepted, "bloquear" is not. The reason and the word are both checked
  // again on each change of the form.
  const { motivo, confirmacao } = form.values;
  return (
    <EditorDialog
      title="Bloquear usuário na plataforma"
      saveText="Bloquear na plataforma"
      saveColor="error"
      canSave={motivo.trim() !== '' && confirmacao.trim() === 'BLOQUEAR'}
      {...form.editor(() => onSave(motivo, confirmacao))}
      onClose={onClose}
    >
      <UserPanel person={identity}>{portalCountText(identity)}</UserPanel>
      <Typography>
        Esta ação bloqueará o acesso deste usuário a todos os portais vinculados. Os vínculos locais, perfis e
        estruturas não serão removidos. Sessões e refresh tokens ativos serão encerrados.
      </Typography>
      <TextField {...form.field('motivo')} required multiline minRows={2} label="Motivo do bloqueio" />
      <ConfirmationWordField
        word="BLOQUEAR"
        {...form.field(
          'confirmacao',
          'A confirmação diferencia uma ação global de uma inativação local de Portal.',
        )}
      />
    </EditorDialog>
  );
}
