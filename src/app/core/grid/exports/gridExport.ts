/** Turns the rows that a grid's filters select into a file. */
import type { QueryClient } from '@tanstack/react-query';
import type { AxiosResponse } from 'axios';
import type { SessionRecord } from '../../../../client/records/account';
import {
  currentRequestSession,
  isCurrentSession,
  sessionReplacedError,
} from '../../../../client/session/requestSession';
import { SessionStore } from '../../../../client/session/sessionStore';
import type { GridColumn } from '../columns/gridColumns';
import {
  GridPdfPortalChangedError,
  loadGridPdfBranding,
  loadProductLogoBranding,
} from '../pdf/gridPdfBranding';
import type { GridPdfFilter } from '../pdf/gridPdfLayout';
import { exportGridPdf } from '../pdf/gridPdfReport';
import { ExportRefusal } from './exportRefusal';
import { EXPORT_TIME_ZONE, gridPdfFileName, slugForFileName, spreadsheetFileName } from './files/exportTexts';
import { saveReceivedSpreadsheet } from './files/receivedFile';
import { saveFile } from './files/saveFile';
import { createSpreadsheet } from './files/spreadsheet';

export interface GridExportSource<Row> {
  /** What the rows are called: names the report, the sheet and the files. */
  title: string;
  /** For a list whose sheet and files aren't called like its report. */
  names?: { sheet: string; spreadsheetFile: string; pdfFile: string };
  /** The visible columns, in their order. */
  columns: GridColumn<Row>[];
  /** How many rows the filters select. Until that is known, nothing can be exported. */
  recordCount: number | undefined;
  /** All of them, not only those of the page shown. */
  loadRows: (signal: AbortSignal) => Row[] | Promise<Row[]>;
  filters: GridPdfFilter[];
  /** For rows of several Portals: reports say this in place of one's name, under the product's logo. */
  acrossPortals?: string;
  /** Where the server makes the spreadsheet. */
  workbook?: { limit: number; request: (signal: AbortSignal) => Promise<AxiosResponse<BlobPart>> };
}

export const NOTHING_TO_EXPORT = 'Não há registros para exportar com os filtros aplicados.';

type Saying = 'text' | 'pdfText';

function exportRows<Row>(rows: Row[], columns: GridColumn<Row>[], saying: Saying = 'text'): string[][] {
  return rows.map((row) => columns.map((column) => (column[saying] ?? column.text)(row)));
}

const currentPortal = () => SessionStore.get()?.user.empresa_id;

/**
 * For the last moment before a file is saved: it belongs to whoever began the export. The same person reads that the Portal
 * has changed; somebody else has nothing to do with it.
 */
function exporterCheck(): () => void {
  const exporter = currentRequestSession();
  return () => {
    if (isCurrentSession(exporter)) return;
    const isSamePerson = SessionStore.get()?.user.id === exporter?.userId;
    throw isSamePerson && currentPortal() !== exporter?.empresaId
      ? new GridPdfPortalChangedError()
      : sessionReplacedError();
  };
}

/** Fails, and saves nothing, when the person or the Portal changes meanwhile. */
export async function saveGridSpreadsheet<Row>(source: GridExportSource<Row>, signal: AbortSignal) {
  const now = new Date();
  const assertExporterIsHere = exporterCheck();
  const { title, names, columns, loadRows, workbook, recordCount = 0 } = source;
  const fileName = spreadsheetFileName(names?.spreadsheetFile ?? slugForFileName(title), now);
  if (!workbook) {
    const rows = exportRows(await loadRows(signal), columns);
    const table = { title: names?.sheet ?? title, headers: columns.map((column) => column.label), rows };
    const file = await createSpreadsheet(table, now);
    signal.throwIfAborted();
    assertExporterIsHere();
    saveFile(file, fileName);
    return;
  }
  if (recordCount === 0) throw new ExportRefusal(NOTHING_TO_EXPORT);
  if (recordCount > workbook.limit) {
    throw new ExportRefusal(
      `A exportação Excel aceita até ${workbook.limit} registros por vez. Refine os filtros e tente novamente.`,
    );
  }
  const response = await workbook.request(signal);
  assertExporterIsHere();
  saveReceivedSpreadsheet(response, fileName);
}

/** Fails, and saves nothing, when the person or the Portal changes meanwhile. */
export async function saveGridPdf<Row>(
  source: GridExportSource<Row>,
  { user, portal }: SessionRecord,
  queryClient: QueryClient,
  signal: AbortSignal,
): Promise<void> {
  const generatedAt = new Date();
  const assertExporterIsHere = exporterCheck();
  const { title, names, columns, loadRows, filters, acrossPortals } = source;
  const rows = exportRows(await loadRows(signal), columns, 'pdfText');
  const brandBaseUrl = '/brand/';
  const branding = acrossPortals
    ? await loadProductLogoBranding(brandBaseUrl)
    : await loadGridPdfBranding({
        empresaId: user.empresa_id,
        getCurrentEmpresaId: currentPortal,
        queryClient,
        brandBaseUrl,
      });
  signal.throwIfAborted();
  await exportGridPdf({
    title,
    portalName: acrossPortals ?? (portal?.empresa_id === user.empresa_id ? portal.nome : '—'),
    generatedBy: user.nome || user.email || '—',
    generatedAt,
    timezone: EXPORT_TIME_ZONE,
    columns,
    rows,
    filters,
    branding,
    filename: gridPdfFileName(names?.pdfFile ?? title, generatedAt),
    beforeDownload() {
      signal.throwIfAborted();
      assertExporterIsHere();
      return true;
    },
  });
}
