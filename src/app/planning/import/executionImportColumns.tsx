import { Box, Chip, type ChipProps } from '@mui/material';
import type { ExecutionImportRow } from '../../../client/records/executionImport';
import { phrase } from '../../../text/words/agreement';
import type { GridColumn } from '../../core/grid/columns/gridColumns';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { formatImportedDate, getImportRowMessages } from './executionImportTexts';

const STATUSES: Record<ExecutionImportRow['status'], ChipProps> = {
  PRONTA: { label: 'OK', color: 'success' },
  AVISO: { label: 'AVISO', color: 'warning' },
  ERRO: { label: 'ERRO', color: 'error' },
};

function createTextColumn(
  key: keyof ExecutionImportRow,
  label: string,
  minWidth: number,
): GridColumn<ExecutionImportRow> {
  return { key, label, minWidth, wraps: true, text: (row) => String(row[key] || '-') };
}

const formatCodeLabel = (word: string) => `Código ${phrase('da', word)}`;

/** Columns for the preview, and for the result, which also shows the numbers of the created executions. */
export function buildExecutionImportColumns({ Form, Target, Execution }: PortalWords) {
  const columns: GridColumn<ExecutionImportRow>[] = [
    { ...createTextColumn('linha', 'Linha', 64), align: 'right' },
    {
      key: 'status',
      label: 'Status',
      minWidth: 84,
      text: ({ status }) => status,
      cell: ({ status }) => <Chip size="small" {...STATUSES[status]} />,
    },
    createTextColumn('codigo_formulario', formatCodeLabel(Form), 130),
    createTextColumn('codigo_alvo', formatCodeLabel(Target), 110),
    createTextColumn('codigo_executor', 'Código do Executor', 104),
    {
      key: 'data_programada_data',
      label: 'Data programada',
      minWidth: 112,
      wraps: true,
      text: (row) => formatImportedDate(row.data_programada_data),
    },
    createTextColumn('data_programada_hora', 'Hora programada', 112),
  ];
  const messages: GridColumn<ExecutionImportRow> = {
    key: 'mensagens',
    label: 'Mensagem',
    minWidth: 230,
    wraps: true,
    text: (row) => getImportRowMessages(row).join(' | ') || '-',
    cell: (row) => <MessageList texts={getImportRowMessages(row)} />,
  };
  return {
    preview: [...columns, messages],
    result: [
      ...columns,
      createTextColumn('numero_execucao', `Número ${phrase('da', Execution)}`, 104),
      messages,
    ],
  };
}

function MessageList({ texts }: { texts: string[] }) {
  if (texts.length < 2) return texts[0] ?? '-';
  return (
    <Box component="ul" sx={{ m: 0, pl: 2 }}>
      {texts.map((text) => (
        <li key={text}>{text}</li>
      ))}
    </Box>
  );
}
