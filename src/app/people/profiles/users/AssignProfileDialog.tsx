/*
 * Lets the user pick from the people available for a profile and links the picked ones in one
 * request. The list and its selection come from useProfileUsers, the request from
 * useProfileAssignment, and both get the same profile id. While the request runs, the dialog is
 * marked as busy, and it closes itself after a successful link.
 */
import { GridToolbar } from '../../../core/grid/GridToolbar';
import { ListDialog } from '../../../core/grid/ListDialog';
import { RecordTableOrCards } from '../../../core/grid/RecordTableOrCards';
import { QueryContent } from '../../../core/widgets/loading/QueryContent';
import { useIsMounted } from '../../../core/widgets/useIsMounted';
import { PROFILE_USER_COLUMNS, useProfileAssignment, useProfileUsers } from './useProfileUsers';

interface AssignProfileDialogProps {
  profileId: string;
  onClose: () => void;
}

/** Assigns the profile to users who don't have it yet. */
export function AssignProfileDialog({ profileId, onClose }: AssignProfileDialogProps) {
  const { filters, list, selection } = useProfileUsers(profileId, 'DISPONIVEIS');
  const { link, isActionRunning } = useProfileAssignment(profileId);
  const isShown = useIsMounted();
  // Counts selected users only if they are among the rows now in the list, so the number on the
  // button matches what is sent.
  const selected = list.rows.filter(selection.has);
  return (
    <ListDialog
      title="Vincular usuários ao perfil"
      maxWidth="md"
      closeText="Cancelar"
      list={list}
      busy={isActionRunning}
      confirmation={{
        label: `Vincular selecionados (${selected.length})`,
        disabled: selected.length === 0,
        loading: isActionRunning,
        // A falsy result from link keeps the dialog open with its selection. The mounted check
        // comes after the await, as the dialog may have gone in the meantime, and onClose
        // shouldn't be called then.
        onClick: async () => (await link(selected)) && isShown() && onClose(),
      }}
      onClose={onClose}
    >
      <GridToolbar filters={filters} field={{ label: 'Buscar candidatos por Código, Nome ou E-mail' }} />
      <QueryContent query={list.query} loadingText="Carregando usuários...">
        {() => (
          <RecordTableOrCards
            label="Usuários disponíveis"
            list={list}
            columns={{ visible: PROFILE_USER_COLUMNS }}
            rowKey={({ id }) => id}
            selection={selection}
            selectsOnPress
            emptyText="Nenhum usuário disponível para vincular a este perfil."
          />
        )}
      </QueryContent>
    </ListDialog>
  );
}
