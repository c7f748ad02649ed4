/*
 * Lists the users of the platform and connects the list with a detail drawer and the dialogs for
 * changes. One hook supplies rows, filters and Portals, another holds the pending change. Buttons
 * and row actions do not change a user themselves: they open a step in the action hook, and the
 * dialog at the end of the page is rendered while there is one. Owners hand their actions on to
 * the drawer; for other users it gets `undefined` and offers no changes.
 */
import AddIcon from '@mui/icons-material/Add';
import BlockIcon from '@mui/icons-material/Block';
import CheckCircleIcon from '@mui/icons-material/CheckCircle';
import VisibilityIcon from '@mui/icons-material/Visibility';
import { useState } from 'react';
import { formatNumberPtBr } from '../../../text/numbers';
import { ColumnsButton } from '../../core/grid/columns/ColumnsButton';
import { useGridColumns } from '../../core/grid/columns/useGridColumns';
import { FilterDrawer } from '../../core/grid/filters/FilterDrawer';
import { GridPage } from '../../core/grid/GridPage';
import { GridToolbar } from '../../core/grid/GridToolbar';
import { RecordTableOrCards } from '../../core/grid/RecordTableOrCards';
import { useAuth } from '../../core/session/authContext';
import { ActionButton } from '../../core/widgets/ActionButton';
import { QueryContent } from '../../core/widgets/loading/QueryContent';
import { PageHeader } from '../../core/widgets/PageHeader';
import { GlobalUserDrawer } from './detail/GlobalUserDrawer';
import { GlobalUserChangeDialog } from './dialogs/GlobalUserChangeDialog';
import { globalUserCard } from './list/globalUserCard';
import { IDENTITY_COLUMNS, PORTAL_COLUMNS } from './list/identityColumns';
import { IDENTITY_LIST_KEY, useGlobalUserList } from './list/useGlobalUserList';
import { useGlobalUserActions } from './useGlobalUserActions';

/** All users of the platform. Platform owners can edit them, support users only read. */
export function GlobalIdentitiesPage() {
  const { session, isProprietario } = useAuth();
  const { list, filters, portals, portalId } = useGlobalUserList();
  // The chosen columns apply while no Portal is selected in the filter. With a `portalId` the
  // table takes the fixed `PORTAL_COLUMNS` instead, and the button for choosing columns is hidden.
  const columns = useGridColumns({
    screen: IDENTITY_LIST_KEY,
    columns: IDENTITY_COLUMNS,
    defaultKeys: IDENTITY_COLUMNS.map(({ key }) => key),
    lastColumn: 'brings-default',
    legacyKeys: { columns: ['tovalin.identidades-globais.columns.v2'] },
  });
  // Shared by the toolbar, the rows, the drawer and the dialog, so that a step opened in one of
  // them shows up in the one dialog below.
  const actions = useGlobalUserActions();
  // Null until a user is first opened. Closing sets just `isOpen` to false and keeps the id, so
  // the drawer stays mounted with its user while it closes.
  const [shown, setShown] = useState<{ id: string; isOpen: boolean } | null>(null);
  // Takes a whole row but keeps just its id; the drawer loads the details itself.
  const open = ({ id }: { id: string }) => setShown({ id, isOpen: true });
  // The number of identities received, as against `list.total`, the number shown: the filter
  // drawer may read "12 de 340 identidade(s) exibida(s)". It is 0 without data. An empty table
  // blames the filters if rows were received or a filter is active; otherwise it says that no
  // identity is registered.
  const received = list.query.data?.length ?? 0;

  return (
    <GridPage>
      <PageHeader
        title="Usuários Globais"
        subtitle="Administre os dados globais dos usuários e seus vínculos locais em cada Portal."
      />
      <GridToolbar filters={filters}>
        {isProprietario && (
          <ActionButton label="Novo usuário" onClick={() => actions.openDialog({ to: 'create' })}>
            <AddIcon />
          </ActionButton>
        )}
        {!portalId && <ColumnsButton columns={columns} />}
        <FilterDrawer
          filters={filters}
          description={
            list.query.data &&
            `${formatNumberPtBr(list.total)} de ${formatNumberPtBr(received)} identidade(s) exibida(s)`
          }
          options={portals}
        />
      </GridToolbar>
      <QueryContent query={list.query} loadingText="Carregando identidades...">
        {() => (
          <RecordTableOrCards
            label="Usuários Globais"
            list={list}
            columns={portalId ? { visible: PORTAL_COLUMNS } : columns}
            rowKey={({ id }) => id}
            onOpen={open}
            rowActions={(identity) => [
              {
                label: 'Visualizar usuário',
                word: 'Visualizar',
                icon: VisibilityIcon,
                // Offered to owners and support users alike. The entry after it is `false` for
                // non-owners and for the owner's own row, so owners cannot block themselves from
                // this list.
                onClick: () => open(identity),
              },
              isProprietario &&
                identity.id !== session?.user.id &&
                (identity.ativo
                  ? {
                      label: 'Bloquear usuário na plataforma',
                      word: 'Bloquear',
                      icon: BlockIcon,
                      color: 'error',
                      // Opens the dialog that asks for a reason and a typed word; nothing is
                      // blocked by this click alone.
                      onClick: () => actions.openDialog({ to: 'block', identity }),
                    }
                  : {
                      label: 'Desbloquear usuário na plataforma',
                      word: 'Desbloquear',
                      icon: CheckCircleIcon,
                      color: 'success',
                      // Takes the place of the block action when `ativo` is false, so a row offers
                      // one of the two at a time.
                      onClick: () => actions.openDialog({ to: 'unblock', identity }),
                    }),
            ]}
            card={globalUserCard}
            emptyText={
              received > 0 || filters.activeCount > 0
                ? 'Nenhuma identidade encontrada para os filtros aplicados.'
                : 'Nenhuma identidade cadastrada.'
            }
          />
        )}
      </QueryContent>
      {shown && (
        <GlobalUserDrawer
          {...shown}
          portals={portals}
          actions={isProprietario ? actions : undefined}
          onClose={() => setShown({ ...shown, isOpen: false })}
        />
      )}
      {actions.step && (
        <GlobalUserChangeDialog step={actions.step} actions={actions} portals={portals.data ?? []} />
      )}
    </GridPage>
  );
}
