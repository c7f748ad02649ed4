import { type UserImportRow, userImportPreview } from '../../../client/records/people/userImport';
import { recordImportResult } from '../../../client/records/recordImport';
import type { GridColumn } from '../../core/grid/columns/gridColumns';
import { ImportedMessages } from '../../core/grid/import/ImportedMessages';
import { importActionColumn, SHEET_LINE_COLUMN, sheetColumn } from '../../core/grid/import/importColumns';
import { RecordImportDialog, recordFigures } from '../../core/grid/import/RecordImportDialog';
import { useSpreadsheetImport } from '../../core/grid/import/useSpreadsheetImport';

/** Adds and updates many people at once from a spreadsheet. */
export function UserImportDialog({ onClose }: { onClose: () => void }) {
  const exchange = useSpreadsheetImport({
    endpoint: '/usuarios/importacao',
    templateName: 'modelo_importacao_usuarios.xlsx',
    preview: userImportPreview,
    result: recordImportResult,
    figures: recordFigures,
    // not when every row was refused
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

const COLUMNS: GridColumn<UserImportRow>[] = [
  SHEET_LINE_COLUMN,
  importActionColumn('Status', 'Com erro'),
  sheetColumn('nome', 'Nome', 165),
  sheetColumn('email', 'E-mail', 185),
  sheetColumn('codigo', 'Código', 118),
  sheetColumn('telefone', 'Telefone', 130),
  sheetColumn('status', 'Status no portal', 130),
  {
    key: 'mensagens',
    label: 'Mensagens / Críticas',
    minWidth: 220,
    wraps: true,
    text: ({ erros, avisos }) => [...erros, ...avisos].join(' | ') || '—',
    cell: ({ erros, avisos }) => <ImportedMessages mistakes={erros} hints={avisos} />,
  },
];
