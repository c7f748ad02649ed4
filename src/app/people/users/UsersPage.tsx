/*
 * Shows the list of portal users with its filters, columns, export and row actions, and the
 * dialogs opened from it. The list hook supplies the data and filters, while the user actions hold
 * the open dialog and carry out changes. Toolbar buttons, row actions and a link in the URL open
 * dialogs by setting that same state, which UserDialogs renders. Permissions decide which of these
 * ways are offered.
 */
import BlockIcon from '@mui/icons-material/Block';
import EditIcon from '@mui/icons-material/Edit';
import KeyIcon from '@mui/icons-material/Key';
import PersonAddIcon from '@mui/icons-material/PersonAdd';
import RestoreIcon from '@mui/icons-material/Restore';
import UploadFileIcon from '@mui/icons-material/UploadFile';
import type { PortalUser } from '../../../client/records/people/user';
import { ColumnsButton } from '../../core/grid/columns/ColumnsButton';
import { ExportButton } from '../../core/grid/exports/ExportButton';
import { FilterDrawer } from '../../core/grid/filters/FilterDrawer';
import { GridPage } from '../../core/grid/GridPage';
import { GridToolbar } from '../../core/grid/GridToolbar';
import { ListContent } from '../../core/grid/ListContent';
import type { RowAction } from '../../core/grid/table/RowActions';
import { useIsNarrowScreen } from '../../core/layout/useIsNarrowScreen';
import { useAuth } from '../../core/session/authContext';
import { ActionButton } from '../../core/widgets/ActionButton';
import { QueryFailure } from '../../core/widgets/loading/QueryFailure';
import { PageHeader } from '../../core/widgets/PageHeader';
import { useOpenUserEditorFromUrl, userEditorErrorText } from './editor/useOpenUserEditorFromUrl';
import { useUserList } from './list/useUserList';
import { isBlockedOnPlatform } from './portalUser';
import { UserDialogs } from './UserDialogs';
import { type UserActions, useUserActions } from './useUserActions';

/** Users of the Portal, with their teams and access status. */
export function UsersPage() {
  const { hasPermission } = useAuth();
  const isNarrow = useIsNarrowScreen();
  // The toolbar works with filters as they are, while the drawer gets the same object with its
  // definitions replaced by keptFilters.
  const { filters, keptFilters, options, list, columns, exported } = useUserList();
  const actions = useUserActions();
  const { setDialog } = actions;
  const mayCreate = hasPermission('USUARIOS_CRIAR');
  const rowActions = useUserRowActions(actions);
  // The first argument is false without permission to edit or while a dialog is open, so that a
  // link in the URL doesn't replace a dialog in use. A failed load is shown above the list.
  const linked = useOpenUserEditorFromUrl(
    hasPermission('USUARIOS_EDITAR') && actions.dialog === null,
    (edited) => setDialog({ to: 'edit', edited }),
  );

  // The empty text says that no users are registered only if no filter is active and the total is
  // 0. With no active filter but a total of 12, it still says that nothing matches.
  return (
    <GridPage>
      {isNarrow && (
        <PageHeader
          title="Usuários"
          subtitle="Usuários do Portal, perfis de acesso e vínculos operacionais."
        />
      )}
      <GridToolbar
        filters={filters}
        title={isNarrow ? undefined : 'Usuários'}
        placeholder="Buscar por nome, e-mail ou código no portal..."
      >
        {mayCreate && (
          <>
            <ActionButton label="Adicionar usuário ao portal" onClick={() => setDialog({ to: 'add' })}>
              <PersonAddIcon />
            </ActionButton>
            <ActionButton label="Importar usuários por planilha" onClick={() => setDialog({ to: 'import' })}>
              <UploadFileIcon />
            </ActionButton>
          </>
        )}
        <ColumnsButton columns={columns} />
        <ExportButton source={exported} />
        <FilterDrawer
          filters={{ ...filters, definitions: keptFilters }}
          description="Refine por status e vínculos operacionais."
          options={options}
        />
      </GridToolbar>
      <QueryFailure query={linked} text={userEditorErrorText(linked.error)} sx={{ mb: 1.5 }} />
      <ListContent
        label="Usuários"
        loadingText="Carregando usuários..."
        list={list}
        columns={columns}
        titleKey="nome"
        minWidth={960}
        actionsWidth={112}
        rowKey={({ id }) => id}
        rowActions={rowActions}
        emptyText={
          filters.activeCount > 0 || list.total > 0
            ? 'Nenhum usuário encontrado para os filtros selecionados.'
            : 'Nenhum usuário cadastrado neste Portal.'
        }
      />
      <UserDialogs actions={actions} />
      {actions.confirmation}
    </GridPage>
  );
}

/**
 * Returns a function that builds the actions of one row. Actions that don't apply are left in the
 * array as false, so the table has to skip them.
 */
function useUserRowActions(actions: UserActions): (user: PortalUser) => (RowAction | false)[] {
  const { session, hasPermission } = useAuth();
  const mayEdit = hasPermission('USUARIOS_EDITAR');
  const mayInactivate = hasPermission('USUARIOS_INATIVAR');

  return (user) => {
    // Both flags come from the row's user, so the same viewer gets different actions on different
    // rows.
    const { portal_ativo: isActive, senha_configurada: hasPassword } = user;
    // With both permissions, the row of another active user with a password offers editing, the
    // password link and inactivation, and the last entry is false. On the viewer's own row the
    // password link is missing once a password is set. Inactivating and reactivating exclude each
    // other, as they depend on opposite values of isActive.
    return [
      mayEdit && {
        label: 'Editar usuário',
        word: 'Editar',
        icon: EditIcon,
        onClick: () => actions.edit(user),
      },
      mayEdit &&
        (!hasPassword || user.id !== session?.user.id) && {
          label: hasPassword ? 'Redefinir senha' : 'Gerar link de definição de senha',
          tooltip: hasPassword ? 'Gerar link de redefinição de senha' : undefined,
          word: 'Link de senha',
          icon: KeyIcon,
          disabled: actions.isCreatingPasswordLink,
          onClick: () => actions.createPasswordLink(user),
        },
      mayInactivate &&
        isActive && {
          label: 'Inativar usuário neste portal',
          word: 'Inativar',
          icon: BlockIcon,
          color: 'error',
          // Only opens the confirmation; the user is inactivated when that dialog is confirmed.
          onClick: () => actions.setDialog({ to: 'inactivate', user }),
        },
      mayEdit &&
        !isActive && {
          label: 'Reativar usuário neste portal',
          word: 'Reativar',
          refusal: isBlockedOnPlatform(user)
            ? 'Usuário bloqueado. Não é possível ativá-lo neste portal.'
            : null,
          icon: RestoreIcon,
          color: 'success',
          // Runs without a dialog of its own here, unlike inactivation. For a user blocked on the
          // platform, the action stays in the row with a refusal text, so that the reason can be
          // read.
          onClick: () => actions.activate(user),
        },
    ];
  };
}
