/*
 * Shows the users linked to the profile named in the route and lets authorised users link or
 * unlink them. The list response also brings the profile itself, whose active state decides
 * whether changes are enabled. Unlinking works for one row or for the selection, and both ways go
 * through the same function and confirmation. Linking happens in a separate dialog that is mounted
 * on demand.
 */
import AddIcon from '@mui/icons-material/Add';
import ArrowBackIcon from '@mui/icons-material/ArrowBack';
import LinkOffIcon from '@mui/icons-material/LinkOff';
import { Alert, Button } from '@mui/material';
import { useState } from 'react';
import { Link, useParams } from 'react-router';
import type { ProfileUser } from '../../../../client/records/people/accessProfile';
import type { GridColumn } from '../../../core/grid/columns/gridColumns';
import { GridPage } from '../../../core/grid/GridPage';
import { GridToolbar } from '../../../core/grid/GridToolbar';
import { ListContent } from '../../../core/grid/ListContent';
import { useAuth } from '../../../core/session/authContext';
import { PageHeader } from '../../../core/widgets/PageHeader';
import { AssignProfileDialog } from './AssignProfileDialog';
import { PROFILE_USER_COLUMNS, useProfileAssignment, useProfileUsers } from './useProfileUsers';

/** Users who have a profile, with buttons to assign or remove it. */
export function ProfileUsersPage() {
  // The fallback gives the hooks below a string even if the route has no such parameter.
  const { perfilId = '' } = useParams();
  const { isProprietario, hasExactLocalPermission } = useAuth();
  const { filters, list, selection } = useProfileUsers(perfilId, 'VINCULADOS');
  const links = useProfileAssignment(perfilId);
  const [isLinking, setIsLinking] = useState(false);
  // Undefined until the list response has arrived, so the subtitle, the inactive notice and the
  // change buttons have to cope without it.
  const profile = list.beside?.perfil;
  // The permission decides whether the link button and row actions are offered at all.
  const mayChange = isProprietario || hasExactLocalPermission('PERFIS_ATRIBUIR');
  // Comparing with true keeps changes disabled while the profile is still loading, not just when
  // it is inactive.
  const canChange = mayChange && profile?.ativo === true;
  const selected = list.rows.filter(selection.has);
  const { ids, deselect } = selection;
  // The empty name is hardly ever seen, since the unlink buttons need canChange, which requires a
  // loaded profile. The callback deselects the ids held by the selection when this function was
  // created.
  const unlink = (users: ProfileUser[]) => links.unlink(profile?.nome ?? '', users, () => deselect(ids));

  return (
    <GridPage>
      <PageHeader
        title="Usuários vinculados ao perfil"
        subtitle={profile && `Gerenciando vínculos do perfil ${profile.nome}`}
        actions={
          <>
            <Button component={Link} to="/perfis" variant="outlined" startIcon={<ArrowBackIcon />}>
              Voltar aos perfis
            </Button>
            {mayChange && (
              <Button
                variant="contained"
                startIcon={<AddIcon />}
                disabled={!canChange}
                onClick={() => setIsLinking(true)}
              >
                Vincular usuários
              </Button>
            )}
          </>
        }
      />
      {profile?.ativo === false && (
        <Alert severity="info" sx={{ mb: 1.5 }}>
          Perfil inativo. As permissões deste perfil não estão concedidas aos usuários e novas alterações de
          vínculo permanecem desabilitadas em modo de somente leitura.
        </Alert>
      )}
      <GridToolbar filters={filters} field={{ label: 'Buscar por Código, Nome ou E-mail' }}>
        {canChange && selected.length > 0 && (
          <Button variant="outlined" color="error" onClick={() => unlink(selected)}>
            Desvincular selecionados ({selected.length})
          </Button>
        )}
      </GridToolbar>
      <ListContent
        label="Usuários vinculados"
        list={list}
        loadingText="Carregando usuários..."
        columns={{ visible: COLUMNS }}
        rowKey={({ id }) => id}
        selection={canChange ? selection : undefined}
        rowActions={
          mayChange
            ? (user) => [
                canChange && {
                  label: 'Desvincular este usuário',
                  word: 'Desvincular',
                  refusal: selection.refusalOf?.(user),
                  icon: LinkOffIcon,
                  color: 'error',
                  // Wraps the user in an array, so a single row takes the same path as a batch,
                  // and the confirmation can name the person.
                  onClick: () => unlink([user]),
                },
              ]
            : undefined
        }
        emptyText="Nenhum usuário está vinculado a este perfil."
      />
      {isLinking && <AssignProfileDialog profileId={perfilId} onClose={() => setIsLinking(false)} />}
      {links.confirmation}
    </GridPage>
  );
}

/**
 * The portal status is checked first, so a blocked user who is also inactive reads “Inativo no
 * portal”. Any block value other than BLOQUEADO counts as active.
 */
function portalAccessText({ status_portal, bloqueio }: ProfileUser): string {
  if (status_portal !== 'ATIVO') return 'Inativo no portal';
  return bloqueio === 'BLOQUEADO' ? 'Bloqueado globalmente' : 'Ativo no portal';
}

/**
 * Extends the columns shared with the assignment dialog, which shows no status. Being outside the
 * component, the array stays the same between renders.
 */
const COLUMNS: GridColumn<ProfileUser>[] = [
  ...PROFILE_USER_COLUMNS,
  { key: 'status', label: 'Status', minWidth: 190, text: portalAccessText },
];
