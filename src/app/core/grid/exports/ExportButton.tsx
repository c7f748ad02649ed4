import FileDownloadIcon from '@mui/icons-material/FileDownload';
import { Popover, Stack } from '@mui/material';
import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { useAuth } from '../../session/authContext';
import { ActionButton } from '../../widgets/ActionButton';
import { ConfirmDialog } from '../../widgets/dialogs/ConfirmDialog';
import { showErrorNotice } from '../../widgets/notices/notice';
import { useBusyAction } from '../../widgets/useBusyAction';
import { GridPdfPortalChangedError } from '../pdf/gridPdfBranding';
import { ExportPdfButton } from './ExportPdfButton';
import { decideExportVolume } from './exportVolume';
import { type GridExportSource, saveGridPdf, saveGridSpreadsheet } from './gridExport';
import { XlsxIcon } from './XlsxIcon';

/** The "Exportar dados" button of a grid, with the ways to take its rows along. */
export function ExportButton<Row>({ source }: { source: GridExportSource<Row> }) {
  const { title, columns, recordCount = 0 } = source;
  const { session } = useAuth();
  const queryClient = useQueryClient();
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const [asksForLargeReport, setAsksForLargeReport] = useState(false);
  const spreadsheet = useBusyAction();
  const pdf = useBusyAction();
  const closePanel = () => setAnchor(null);

  async function exportSpreadsheet() {
    try {
      await saveGridSpreadsheet(source);
    } catch {
      showErrorNotice(`Não foi possível exportar a planilha de ${title}.`);
    }
    closePanel();
  }

  async function exportPdf() {
    if (!session) return;
    try {
      await saveGridPdf(source, session, queryClient);
      closePanel();
    } catch (failure) {
      const isPortalChange = failure instanceof GridPdfPortalChangedError;
      showErrorNotice(isPortalChange ? failure.message : 'Não foi possível gerar o PDF. Tente novamente.');
    }
  }

  function requestPdf() {
    // the report has a column of its own with the row's number
    const { status } = decideExportVolume(recordCount, columns.length + 1);
    if (recordCount === 0) {
      showErrorNotice('Não há registros para exportar com os filtros aplicados.');
    } else if (status === 'blocked') {
      showErrorNotice(
        'O relatório é muito grande para ser gerado no navegador. Refine os filtros e tente novamente.',
      );
    } else if (status === 'confirmation-required') {
      setAsksForLargeReport(true);
    } else {
      pdf.run(exportPdf);
    }
  }

  return (
    <>
      <ActionButton
        label="Exportar dados"
        aria-haspopup="dialog"
        disabled={columns.length === 0 || source.recordCount === undefined}
        onClick={(event) => setAnchor(event.currentTarget)}
      >
        <FileDownloadIcon />
      </ActionButton>
      <Popover
        open={anchor !== null}
        anchorEl={anchor}
        onClose={closePanel}
        anchorOrigin={{ vertical: 'bottom', horizontal: 'center' }}
        transformOrigin={{ vertical: 'top', horizontal: 'center' }}
        slotProps={{ paper: { role: 'dialog', 'aria-label': 'Exportar dados' } }}
      >
        <Stack direction="row" spacing={1} sx={{ p: 1 }}>
          <ActionButton
            label="Exportar Excel"
            loading={spreadsheet.busy}
            onClick={() => spreadsheet.run(exportSpreadsheet)}
          >
            <XlsxIcon />
          </ActionButton>
          <ExportPdfButton busy={pdf.busy} onClick={requestPdf} />
        </Stack>
      </Popover>
      <ConfirmDialog
        open={asksForLargeReport}
        title="Gerar relatório com grande volume?"
        message={`O relatório contém ${recordCount} registros e pode levar alguns instantes para ser gerado. Deseja continuar?`}
        onCancel={() => setAsksForLargeReport(false)}
        onConfirm={() => {
          setAsksForLargeReport(false);
          pdf.run(exportPdf);
        }}
      />
    </>
  );
}
