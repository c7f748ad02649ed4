import { ExportPanel } from './ExportPanel';
import type { GridExportSource } from './gridExport';
import { useGridExport } from './useGridExport';

interface ExportButtonProps<Row> {
  source: GridExportSource<Row>;
  label?: string;
}

/** Button that exports all filtered rows of a list as a spreadsheet or PDF report. */
export function ExportButton<Row>({ source, label }: ExportButtonProps<Row>) {
  const { exporting, saveSpreadsheet, requestPdf, question } = useGridExport(source);
  return (
    <ExportPanel
      label={label}
      disabled={source.columns.length === 0 || source.recordCount === undefined}
      exporting={exporting}
      onSpreadsheet={saveSpreadsheet}
      onPdf={requestPdf}
      question={question}
    />
  );
}
