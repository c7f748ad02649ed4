/*
 * Imports users from a spreadsheet: the hook is set up with the endpoint, the template and the
 * schemas of preview and result, and the shared import dialog shows its progress. The columns
 * describe the preview rows, including the errors and warnings found in each.
 */
import { type UserImportRow, userImportPreview } from '../../../client/records/people/userImport';
import { recordImportResult } from '../../../client/records/recordImport';
import type { GridColumn } from '../../core/grid/columns/gridColumns';
import { ImportRowMessages } from '../../core/grid/import/ImportRowMessages';
import {
  createImportActionColumn,
  createImportPreviewColumn,
  SHEET_LINE_COLUMN,
} from '../../core/grid/import/importColumns';
import { RecordImportDialog, toImportCounts } from '../../core/grid/import/RecordImportDialog';
import { useSpreadsheetImport } from '../../core/grid/import/useSpreadsheetImport';

export function UserImportDialog({ onClose }: { onClose: () => void }) {
  // Unchanged rows count as a success too: 0 created, 0 updated and 3 unchanged still give the
  // message, and only a sum of 0 gives none.
  const exchange = useSpreadsheetImport({
    endpoint: '/usuarios/importacao',
    templateName: 'modelo_importacao_usuarios.xlsx',
    preview: userImportPreview,
    result: recordImportResult,
    figures: toImportCounts,
    // no success message if every row was refused
    doneText: ({ summary: { criadas, atualizadas, semAlteracao } }) =>
      criadas + atualizadas + semAlteracao > 0 ? 'Usuários importados com sucesso.' : undefined,
    changes: 'user',
  });
  return (
    <RecordImportDialog
      title="Importar Usuários por Planilha"
      exchange={exchange}
      information="Baixe o modelo, preencha os dados e envie o arquivo para validação."
      columns={COLUMNS}
      onClose={onClose}
    />
  );
}

/**
 * Declared below the component, which works because it is read only on rendering, after the module
 * has been evaluated.
 */
const COLUMNS: GridColumn<UserImportRow>[] = [
  SHEET_LINE_COLUMN,
  createImportActionColumn('Status', 'Com erro'),
  createImportPreviewColumn('nome', 'Nome', 165),
  createImportPreviewColumn('email', 'E-mail', 185),
  createImportPreviewColumn('codigo', 'Código', 118),
  createImportPreviewColumn('telefone', 'Telefone', 130),
  createImportPreviewColumn('status', 'Status no portal', 130),
  {
    key: 'mensagens',
    label: 'Mensagens / Críticas',
    minWidth: 220,
    wraps: true,
    // Errors come before warnings: one error A and one warning B give “A | B”, and a row with
    // neither gives a dash.
    text: ({ erros, avisos }) => [...erros, ...avisos].join(' | ') || '—',
    cell: ({ erros, avisos }) => <ImportRowMessages mistakes={erros} hints={avisos} />,
  },
];
