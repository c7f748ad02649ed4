/*
 * Lists a user's access profiles as chips, for reading only, or warns that without a profile the
 * user can't use the portal's functions.
 */
import { Alert, Chip } from '@mui/material';
import type { AssignedProfile } from '../../../../client/records/people/user';
import { ChipRow } from '../../../core/widgets/chips/ChipRow';
import { UserEditorSection } from './UserEditorSection';

export function AssignedProfiles({ profiles }: { profiles: AssignedProfile[] }) {
  // An empty array leads to the warning; the dialog for adding users relies on this by passing
  // one.
  return (
    <UserEditorSection
      title="Perfis de acesso"
      text="O gerenciamento de perfis é realizado na tela de Perfis de acesso."
    >
      {profiles.length > 0 ? (
        <ChipRow>
          {profiles.map(({ id, nome }) => (
            <Chip key={id} size="small" variant="outlined" label={nome} />
          ))}
        </ChipRow>
      ) : (
        <Alert severity="warning">
          Nenhum perfil de acesso atribuído. Vincule este usuário a um perfil de acesso para que ele possa
          acessar as funcionalidades do portal.
        </Alert>
      )}
    </UserEditorSection>
  );
}
