import { useQueryClient } from '@tanstack/react-query';
import { useRef, useState } from 'react';
import { errorText } from '../../../../client/errors';
import { useAuth } from '../../session/authContext';
import { hideNotice, showErrorNotice } from '../../widgets/notices/notice';
import { ExportRefusal } from './exportRefusal';
import { decideExportVolume } from './exportVolume';
import { type GridExportSource, NOTHING_TO_EXPORT, saveGridPdf, saveGridSpreadsheet } from './gridExport';

type ExportKind = 'spreadsheet' | 'pdf';

/**
 * One export at a time, and how it ended. A report outlives its screen only to say that the Portal has changed;
 * a file of another Portal is never saved.
 */
export function useGridExport<Row>(source: GridExportSource<Row>, closePanel: () => void) {
  const { title, columns, recordCount = 0, workbook } = source;
  const { session } = useAuth();
  const queryClient = useQueryClient();
  const [running, setRunning] = useState<ExportKind | null>(null);
  const [asksForLargeReport, setAsksForLargeReport] = useState(false);
  const cancellation = useRef(new AbortController());

  async function run(kind: ExportKind, work: (signal: AbortSignal) => Promise<void>, failureText: string) {
    cancellation.current = new AbortController();
    const { signal } = cancellation.current;
    hideNotice();
    setRunning(kind);
    try {
      await work(signal);
      closePanel();
    } catch (failure) {
      if (signal.aborted) return;
      if (!(failure instanceof ExportRefusal)) console.error(failure);
      const ownWords = failure instanceof ExportRefusal || (kind === 'spreadsheet' && workbook);
      showErrorNotice(ownWords ? errorText(failure) : failureText);
    } finally {
      setRunning(null);
    }
  }

  const savePdf = () =>
    run(
      'pdf',
      async (signal) => {
        if (session) await saveGridPdf(source, session, queryClient, signal);
      },
      'Não foi possível gerar o PDF. Tente novamente.',
    );

  function requestPdf() {
    // the report has a column of its own with the row's number
    const { status } = decideExportVolume(recordCount, columns.length + 1);
    if (recordCount === 0) {
      showErrorNotice(NOTHING_TO_EXPORT);
    } else if (status === 'blocked') {
      showErrorNotice(
        'O relatório é muito grande para ser gerado no navegador. Refine os filtros e tente novamente.',
      );
    } else if (status === 'confirmation-required') {
      setAsksForLargeReport(true);
    } else {
      savePdf();
    }
  }

  return {
    running,
    saveSpreadsheet: () =>
      run(
        'spreadsheet',
        (signal) => saveGridSpreadsheet(source, signal),
        `Não foi possível exportar a planilha de ${title}.`,
      ),
    requestPdf,
    cancel: () => cancellation.current.abort(),
    asksForLargeReport,
    declineLargeReport: () => setAsksForLargeReport(false),
    confirmLargeReport() {
      setAsksForLargeReport(false);
      savePdf();
    },
  };
}
