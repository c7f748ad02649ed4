/*
 * Defines the columns of the executions table. Each column gives a plain text, and the number and
 * the status also have a cell of their own for display. The caller supplies the Portal's word for
 * the form and receives the id of the execution whose number is pressed.
 */
import { Link } from '@mui/material';
import { textOrDash } from '../../../../text/cells';
import { formatExecutionNumber } from '../../../../text/executionNumbers';
import type { GridColumn } from '../../../core/grid/columns/gridColumns';
import { StatusChip } from '../../../core/widgets/chips/StatusChip';
import { executionDateText, type TargetExecution } from './targetExecutions';

export function executionColumns(
  formWord: string,
  onOpen: (executionId: string) => void,
): GridColumn<TargetExecution>[] {
  return [
    {
      key: 'numero',
      label: 'Número',
      minWidth: 90,
      text: ({ numero_execucao }) => formatExecutionNumber(numero_execucao),
      // Opens by `id`, as a number may not be unique: several executions can hold "OFFLINE".
      cell: ({ id, numero_execucao }) => (
        <Link component="button" onClick={() => onOpen(id)}>
          {formatExecutionNumber(numero_execucao)}
        </Link>
      ),
    },
    {
      key: 'formulario',
      label: formWord,
      minWidth: 160,
      text: ({ formulario_nome }) => textOrDash(formulario_nome),
    },
    {
      key: 'status',
      label: 'Status',
      minWidth: 150,
      text: ({ status }) => status,
      cell: ({ status }) => <StatusChip value={status} compact />,
    },
    {
      key: 'designado',
      label: 'Designado',
      minWidth: 140,
      text: ({ usuario_nome }) => textOrDash(usuario_nome),
    },
    {
      key: 'executor',
      label: 'Executor',
      minWidth: 140,
      // Names who finished the execution, who may differ from the assigned user in the column
      // before.
      text: ({ finalizado_por_nome }) => textOrDash(finalizado_por_nome),
    },
    { key: 'data', label: 'Data', minWidth: 140, text: executionDateText },
  ];
}
