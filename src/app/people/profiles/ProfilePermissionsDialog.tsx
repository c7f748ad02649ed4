/*
 * Shows the permissions of one existing profile and saves a changed selection. The selection
 * starts from the profile's codes, PermissionEditor changes it, and saving passes on what
 * codesToSave returns. Notices explain why editing is locked or whom a change will affect.
 */
import { Alert } from '@mui/material';
import type { AccessProfile } from '../../../client/records/people/accessProfile';
import { countText } from '../../../text/numbers';
import { EditorDialog } from '../../core/widgets/dialogs/EditorDialog';
import { PermissionEditor } from './permissions/PermissionEditor';
import { PermissionErrorPanel } from './permissions/PermissionErrorPanel';
import { isLegacyPermission } from './permissions/permissionSelection';
import { usePermissionSelection } from './permissions/usePermissionSelection';

interface ProfilePermissionsDialogProps {
  profile: AccessProfile;
  onClose: () => void;
  onSave: (codes: string[]) => unknown;
}

export function ProfilePermissionsDialog({ profile, onClose, onSave }: ProfilePermissionsDialogProps) {
  const { nome, ativo, protegido, permissoes, usuarios_ativos_count: userCount } = profile;
  // Starts from the codes the profile holds now, so dirty tells whether the selection differs from
  // them.
  const choice = usePermissionSelection(permissoes);
  // This is the lasting lock, passed to the editor and used to hide the notice about affected
  // users. The dialog's own readOnly is wider, as it also holds while the offered permissions
  // aren't there.
  const readOnly = protegido || !ativo;
  // The notices can combine: a profile that is both protected and inactive shows two. The one on
  // older settings is left out for protected profiles, which can't be saved here.
  return (
    <EditorDialog
      title={`Permissões · ${nome}`}
      maxWidth="md"
      saveText="Salvar permissões"
      closeText="Fechar"
      dirty={choice.dirty}
      // read-only until the offered permissions are loaded, as saving would remove those that aren't shown
      readOnly={readOnly || !choice.query.data}
      onSave={() => onSave(choice.codesToSave())}
      onRefused={() => {}}
      readRefusal={choice.readRefusal}
      onClose={onClose}
    >
      {!ativo && (
        <Alert severity="info">
          Perfil inativo. As permissões permanecem bloqueadas para edição enquanto o perfil estiver inativo.
        </Alert>
      )}
      <PermissionErrorPanel {...choice} />
      {protegido && (
        <Alert severity="warning">Este é um perfil protegido e mantém todas as permissões do Portal.</Alert>
      )}
      {!protegido && permissoes.some(isLegacyPermission) && (
        <Alert severity="info">
          Este perfil possui configurações anteriores que serão mantidas automaticamente ao salvar.
        </Alert>
      )}
      {!readOnly && userCount > 0 && (
        <Alert severity="info">
          Ao salvar, as mudanças valem imediatamente para{' '}
          {countText(userCount, 'usuário ativo', 'usuários ativos')} com este perfil, e para você, se o tiver.
        </Alert>
      )}
      <PermissionEditor choice={choice} readOnly={readOnly} />
    </EditorDialog>
  );
}
