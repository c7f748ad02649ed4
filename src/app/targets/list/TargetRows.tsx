/*
 * Displays the loaded targets either as cards or as a table, depending on asCards. Both forms
 * share the same list, row key, empty text and way of opening a target. Permissions are read once
 * and decide which actions a row offers, and the actions themselves are passed on to records.
 */
import BlockIcon from '@mui/icons-material/Block';
import EditIcon from '@mui/icons-material/Edit';
import { useLocation, useNavigate } from 'react-router';
import { apiPath } from '../../../client/apiPath';
import type { TargetRecord } from '../../../client/records/target';
import { CardList } from '../../core/grid/cards/CardList';
import { DataTable } from '../../core/grid/table/DataTable';
import { withReturnTo } from '../../core/routes/internalPaths';
import { useAuth } from '../../core/session/authContext';
import { TargetCard } from './TargetCard';
import type { TargetChanges } from './useTargetChanges';
import type { TargetList } from './useTargetList';

interface TargetRowsProps extends Pick<TargetList, 'words' | 'list' | 'columns'> {
  asCards: boolean;
  records: TargetChanges;
}

/** The targets of a page, each the way to its record. */
export function TargetRows({ words, list, columns, asCards, records }: TargetRowsProps) {
  // The two permissions are independent: a user with only LOCAIS_EXCLUIR can inactivate targets
  // but gets no edit action.
  const { hasPermission } = useAuth();
  const mayEdit = hasPermission('LOCAIS_EDITAR');
  const mayInactivate = hasPermission('LOCAIS_EXCLUIR');
  const open = useOpenTarget();
  // Common to both displays, so that a change here reaches cards and table alike. The empty text
  // depends on list.total: with a total of 40 and no rows to show, it blames the filters, and with
  // 0 it says there are no records.
  const shown = {
    label: words.Targets,
    list,
    rowKey: (target: TargetRecord) => target.id,
    emptyText:
      list.total > 0 ? 'Nenhum resultado para os filtros selecionados.' : 'Não há registros para exibir.',
  };
  // A missing permission gives the card undefined as callback, and the card then omits that
  // button.
  if (asCards) {
    return (
      <CardList {...shown}>
        {(target) => (
          <TargetCard
            target={target}
            words={words}
            visible={columns.visible.map((column) => column.key)}
            onOpen={() => open(target)}
            onEdit={mayEdit ? () => records.edit(target) : undefined}
            onInactivate={mayInactivate ? () => records.remove(target) : undefined}
          />
        )}
      </CardList>
    );
  }
  // Here a missing permission leaves a falsy entry in the rowActions array instead of an action.
  return (
    <DataTable
      {...shown}
      columns={columns}
      minWidth={1200}
      actionsWidth={88}
      onOpen={open}
      rowActions={(target) => [
        mayEdit && {
          label: `Editar ${words.target}`,
          icon: EditIcon,
          onClick: () => records.edit(target),
        },
        mayInactivate && {
          label: `Inativar ${words.target}`,
          icon: BlockIcon,
          color: 'error',
          // The action labelled Inativar calls remove.
          onClick: () => records.remove(target),
        },
      ]}
    />
  );
}

/** The record's page leads back to this list as it was addressed. */
function useOpenTarget() {
  const navigate = useNavigate();
  const { pathname, search } = useLocation();
  // The search part keeps its question mark, so /alvos and ?limit=20 give /alvos?limit=20.
  const returnTo = pathname + search;
  return (target: TargetRecord) =>
    navigate(withReturnTo(apiPath`/alvos/${target.id}`, returnTo), { state: { returnTo } });
}
