import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { useAuth } from '../../session/authContext';
import { showErrorNotice } from '../../widgets/notices/notice';
import { decideExportVolume } from './exportVolume';
import { type GridExportSource, NOTHING_TO_EXPORT, saveGridPdf, saveGridSpreadsheet } from './gridExport';
import { useExportPanelState } from './useExportPanelState';

/**
 * Exports a list as a spreadsheet or PDF. Leaving the screen doesn't stop an export, but a change of Portal does: no
 * file of another Portal is saved.
 */
export function useGridExport<Row>(source: GridExportSource<Row>) {
  const { title, names, columns, recordCount = 0, workbook } = source;
  const { session } = useAuth();
  const queryClient = useQueryClient();
  const exporting = useExportPanelState();
  const [asksForLargeReport, setAsksForLargeReport] = useState(false);

  const savePdf = () =>
    exporting.run(
      'pdf',
      async (signal) => {
        if (session) await saveGridPdf(source, session, queryClient, signal);
      },
      'Não foi possível gerar o PDF. Tente novamente.',
    );

  function requestPdf() {
    // + 1 for the report's column with row numbers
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
    exporting,
    saveSpreadsheet: () =>
      exporting.run(
        'spreadsheet',
        (signal) => saveGridSpreadsheet(source, signal),
        // if the server generates the file, the server's own error message is shown
        workbook ? undefined : `Não foi possível exportar a planilha de ${names?.sheet ?? title}.`,
      ),
    requestPdf,
    question: {
      open: asksForLargeReport,
      message: `O relatório contém ${recordCount} registros e pode levar alguns instantes para ser gerado. Deseja continuar?`,
      onCancel: () => setAsksForLargeReport(false),
      onConfirm() {
        setAsksForLargeReport(false);
        savePdf();
      },
    },
  };
}
