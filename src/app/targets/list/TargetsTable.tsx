/*
 * Supplies ListContent with what is specific to targets: card content, row key, actions, texts and
 * the way to a target's page. The same visible columns feed both the table and the cards. Editing
 * and inactivating go to the records object owned by the caller, so this component keeps no state
 * of its own.
 */
import BlockIcon from '@mui/icons-material/Block';
import EditIcon from '@mui/icons-material/Edit';
import { useLocation, useNavigate } from 'react-router';
import { apiPath } from '../../../client/apiPath';
import type { TargetRecord } from '../../../client/records/target';
import { ListContent } from '../../core/grid/ListContent';
import { withReturnTo } from '../../core/routes/addresses/internalPaths';
import { useAuth } from '../../core/session/authContext';
import { targetCardContent } from './targetCardContent';
import type { TargetActions } from './useTargetActions';
import type { TargetList } from './useTargetList';

interface TargetsTableProps extends Pick<TargetList, 'words' | 'list' | 'columns'> {
  records: TargetActions;
}

/** List of targets. A press opens the target's page. */
export function TargetsTable({ words, list, columns, records }: TargetsTableProps) {
  const { hasPermission } = useAuth();
  // Without the permission, the matching entry in rowActions is falsy instead of an action. Each
  // entry has its own check, so one action can be offered without the other.
  const mayEdit = hasPermission('LOCAIS_EDITAR');
  const mayInactivate = hasPermission('LOCAIS_EXCLUIR');
  // Called here and not in onOpen, because it uses router hooks, which must run during render. The
  // function it returns can be called later from an event.
  const open = useOpenTargetPage();
  return (
    <ListContent
      label={words.Targets}
      loadingText={`Carregando ${words.targets}...`}
      list={list}
      columns={columns}
      card={(target) =>
        targetCardContent(
          target,
          words,
          columns.visible.map(({ key }) => key),
        )
      }
      rowKey={({ id }) => id}
      onOpen={open}
      minWidth={1200}
      actionsWidth={88}
      rowActions={(target) => [
        mayEdit && {
          label: `Editar ${words.target}`,
          word: 'Editar',
          icon: EditIcon,
          onClick: () => records.edit(target),
        },
        mayInactivate && {
          label: `Inativar ${words.target}`,
          word: 'Inativar',
          icon: BlockIcon,
          color: 'error',
          // Inativar is what the user reads, while the call is remove.
          onClick: () => records.remove(target),
        },
      ]}
      emptyText={
        list.total > 0 ? 'Nenhum resultado para os filtros selecionados.' : 'Não há registros para exibir.'
      }
    />
  );
}

/** Passes on the list's URL, so that the target's page leads back to the same filters. */
function useOpenTargetPage() {
  const navigate = useNavigate();
  const { pathname, search } = useLocation();
  // Joins path and query, so /alvos with ?busca=sul gives /alvos?busca=sul. The result travels
  // twice, through withReturnTo and in the navigation state, so both must keep the same value.
  const returnTo = pathname + search;
  return (target: TargetRecord) =>
    navigate(withReturnTo(apiPath`/alvos/${target.id}`, returnTo), { state: { returnTo } });
}
