/*
 * Edits the name and description of an access profile, and for a new one also its first
 * permissions. The text fields live in the record form and the permissions in a separate
 * selection; the two are joined when saving and when deciding whether there are unsaved changes.
 * Inactive profiles are shown read-only.
 */
import { Alert, Button, TextField, Typography } from '@mui/material';
import type { AccessProfile } from '../../../client/records/people/accessProfile';
import { useRecordForm } from '../../core/saving/edits/useRecordForm';
import { EditorDialog } from '../../core/widgets/dialogs/EditorDialog';
import { PermissionEditor } from './permissions/PermissionEditor';
import { PermissionErrorPanel } from './permissions/PermissionErrorPanel';
import { usePermissionSelection } from './permissions/usePermissionSelection';

export interface ProfileValues {
  nome: string;
  descricao: string;
  /** Only for new profiles: others have a separate dialog for permissions. */
  permissoes?: string[];
}

interface ProfileDialogProps {
  /** Null for a new profile. */
  profile: AccessProfile | null;
  onClose: () => void;
  onSave: (values: ProfileValues) => unknown;
  /**
   * Here hasEdits covers the text fields only, as an existing profile's permissions aren't edited
   * in this dialog.
   */
  onToggleActive: (profile: AccessProfile, hasEdits: boolean) => void;
}

export function ProfileDialog({ profile, onClose, onSave, onToggleActive }: ProfileDialogProps) {
  // Hooks can't be called conditionally, so this also runs for existing profiles, though its codes
  // are then left out of the save.
  const choice = usePermissionSelection();
  const form = useRecordForm<ProfileValues>({
    nome: profile?.nome ?? '',
    descricao: profile?.descricao ?? '',
  });
  // Compared with false because a new profile has no ativo: undefined must not count as inactive.
  const isInactive = profile?.ativo === false;
  const action = isInactive ? 'Consultar' : 'Editar';
  // The dirty, readRefusal and readOnly props must follow the form.editor spread, since later
  // props win. A protected profile keeps its name and has no button to change its status, but its
  // description stays editable while it is active.
  return (
    <EditorDialog
      title={profile ? `${action} perfil de acesso` : 'Novo perfil de acesso'}
      maxWidth="md"
      {...form.editor((values) => onSave(profile ? values : { ...values, permissoes: choice.codesToSave() }))}
      dirty={form.dirty || choice.dirty}
      readRefusal={choice.readRefusal}
      readOnly={isInactive}
      actions={
        profile &&
        !profile.protegido && (
          <Button
            color={isInactive ? 'success' : 'error'}
            onClick={() => onToggleActive(profile, form.dirty)}
          >
            {isInactive ? 'Ativar perfil' : 'Inativar perfil'}
          </Button>
        )
      }
      onClose={onClose}
    >
      {isInactive && (
        <Alert severity="info">
          Perfil inativo. As configurações e permissões permanecem bloqueadas para edição enquanto o perfil
          estiver inativo.
        </Alert>
      )}
      <PermissionErrorPanel {...choice} />
      <TextField
        {...form.field('nome')}
        fullWidth
        required
        label="Nome"
        disabled={isInactive || profile?.protegido}
      />
      <TextField
        {...form.field('descricao')}
        fullWidth
        multiline
        minRows={3}
        label="Descrição"
        disabled={isInactive}
      />
      {!profile && (
        <>
          <Typography>As permissões iniciais podem ser selecionadas abaixo.</Typography>
          <PermissionEditor choice={choice} />
        </>
      )}
    </EditorDialog>
  );
}
