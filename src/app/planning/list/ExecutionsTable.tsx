import EditIcon from '@mui/icons-material/Edit';
import PlayArrowIcon from '@mui/icons-material/PlayArrow';
import PlayCircleIcon from '@mui/icons-material/PlayCircle';
import VisibilityIcon from '@mui/icons-material/Visibility';
import { CircularProgress } from '@mui/material';
import { type ReactNode, useEffect, useEffectEvent } from 'react';
import type { ExecutionSummary } from '../../../form/records/executionRecords';
import { inflect } from '../../../text/words/agreement';
import type { ExecutionStart } from '../../core/executions/useStartExecution';
import type { TableColumns } from '../../core/grid/columns/useGridColumns';
import { DataTable } from '../../core/grid/table/DataTable';
import type { RowAction } from '../../core/grid/table/RowActions';
import type { RowSelection } from '../../core/grid/table/useRowSelection';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import type { PlanningRights } from '../planningRights';
import { NUMBER_COLUMN } from './columns/executionColumns';
import {
  canEditExecution,
  getStartOrFillAction,
  type RowHandlers,
  runStartOrFillAction,
} from './executionActions';
import type { ExecutionRows } from './useLoadFilteredExecutions';

interface ExecutionsTableProps {
  list: ExecutionRows;
  columns: TableColumns<ExecutionSummary>;
  words: PortalWords;
  rights: PlanningRights;
  handlers: RowHandlers;
  start: ExecutionStart | null;
  selection?: RowSelection<ExecutionSummary>;
  emptyText: ReactNode;
  /** Scroll position of the table at the last visit, in pixels. */
  savedScroll: number;
}

const ICONS = {
  Iniciar: PlayArrowIcon,
  Continuar: PlayCircleIcon,
  Finalizar: PlayCircleIcon,
  Visualizar: VisibilityIcon,
};

const StartingSpinner = () => <CircularProgress size={20} />;

export function ExecutionsTable(props: ExecutionsTableProps) {
  const { list, columns, words, rights, handlers, start, selection, emptyText, savedScroll } = props;
  const restoreScroll = useEffectEvent(() => {
    findTableScrollContainer(words)?.scrollTo({ top: savedScroll });
  });
  useEffect(() => restoreScroll(), []);

  function fillingButton(row: ExecutionSummary): RowAction {
    const action = getStartOrFillAction(row, rights);
    const isStarting = start?.id === row.id;
    return {
      label:
        action === 'Visualizar' ? `Visualizar ${words.form} ${inflect('preenchida', words.form)}` : action,
      tooltip: isStarting ? start.progress || 'Obtendo localização...' : undefined,
      icon: isStarting ? StartingSpinner : ICONS[action],
      disabled: action === 'Iniciar' && start !== null,
      onClick: () => runStartOrFillAction(action, row, handlers),
    };
  }

  return (
    <DataTable
      label={words.Executions}
      list={list}
      columns={columns}
      fixedColumns={[NUMBER_COLUMN]}
      rowKey={({ id }) => id}
      rowActions={(row) => [
        canEditExecution(row, rights) && {
          label: 'Editar registro',
          icon: EditIcon,
          onClick: () => handlers.edit(row),
        },
        fillingButton(row),
      ]}
      selection={selection}
      onOpen={({ id }) => handlers.openResult(id)}
      minWidth={1140}
      hasCapitalHeadings
      emptyText={emptyText}
    />
  );
}

export function findTableScrollContainer({ Executions }: PortalWords) {
  return document.querySelector(`table[aria-label="${CSS.escape(Executions)}"]`)?.parentElement;
}
