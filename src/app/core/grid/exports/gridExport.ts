/** Exports all filtered rows of a list to a spreadsheet or PDF file. */
import type { QueryClient } from '@tanstack/react-query';
import type { AxiosResponse } from 'axios';
import type { SessionRecord } from '../../../../client/records/account';
import {
  createSessionReplacedError,
  identifyCurrentSession,
  isCurrentSession,
} from '../../../../client/session/requestSession';
import { SessionStore } from '../../../../client/session/sessionStore';
import { loadChunk } from '../../lazyLoading/loadChunk';
import type { GridColumn } from '../columns/gridColumns';
import {
  GridPdfPortalChangedError,
  loadGridPdfBranding,
  loadProductLogoBranding,
} from '../pdf/gridPdfBranding';
import type { GridPdfFilter } from '../pdf/gridPdfLayout';
import { ExportRefusal } from './exportRefusal';
import { downloadBlob } from './files/downloadBlob';
import { EXPORT_TIME_ZONE, gridPdfFileName, slugForFileName, spreadsheetFileName } from './files/exportTexts';
import { saveSpreadsheetResponse } from './files/receivedFile';
import { createSpreadsheet } from './files/spreadsheet';

export interface GridExportSource<Row> {
  /** Name of the report, the sheet and the files, e.g. "Usuários". */
  title: string;
  /** Other names for the sheet and the files, if they differ from `title`. */
  names?: { sheet: string; spreadsheetFile: string; pdfFile: string };
  /** The visible columns, in their order. */
  columns: GridColumn<Row>[];
  /** Number of rows that match the filters. Until it is known, the export is disabled. */
  recordCount: number | undefined;
  /** Loads the rows of all pages. */
  loadRows: (signal: AbortSignal) => Row[] | Promise<Row[]>;
  filters: GridPdfFilter[];
  /** Text in place of the Portal's name, for reports on several Portals. These show the product's logo. */
  acrossPortals?: string;
  /** For spreadsheets that the server generates. `limit` is the largest number of rows it accepts. */
  workbook?: { limit: number; request: (signal: AbortSignal) => Promise<AxiosResponse<BlobPart>> };
}

export const NOTHING_TO_EXPORT = 'Não há registros para exportar com os filtros aplicados.';

type TextMember = 'text' | 'pdfText';

function formatRowsForExport<Row>(
  rows: Row[],
  columns: GridColumn<Row>[],
  textMember: TextMember = 'text',
): string[][] {
  return rows.map((row) => columns.map((column) => (column[textMember] ?? column.text)(row)));
}

const getCurrentPortalId = () => SessionStore.get()?.user.empresa_id;

/**
 * Returns a function to call just before the file is saved: it throws if the user or Portal has changed since the
 * export began. The error has a message only for a user who has changed the Portal, not for a new user.
 */
function createSameSessionAssertion(): () => void {
  const exporter = identifyCurrentSession();
  return () => {
    if (isCurrentSession(exporter)) return;
    const isSamePerson = SessionStore.get()?.user.id === exporter?.userId;
    throw isSamePerson && getCurrentPortalId() !== exporter?.empresaId
      ? new GridPdfPortalChangedError()
      : createSessionReplacedError();
  };
}

/** Throws, without saving, if the user or Portal changes during the export. */
export async function saveGridSpreadsheet<Row>(source: GridExportSource<Row>, signal: AbortSignal) {
  const now = new Date();
  const assertSameSession = createSameSessionAssertion();
  const { title, names, columns, loadRows, workbook, recordCount = 0 } = source;
  const fileName = spreadsheetFileName(names?.spreadsheetFile ?? slugForFileName(title), now);
  if (!workbook) {
    const rows = formatRowsForExport(await loadRows(signal), columns);
    const table = { title: names?.sheet ?? title, headers: columns.map((column) => column.label), rows };
    const file = await createSpreadsheet(table, now);
    signal.throwIfAborted();
    assertSameSession();
    downloadBlob(file, fileName);
    return;
  }
  if (recordCount === 0) throw new ExportRefusal(NOTHING_TO_EXPORT);
  if (recordCount > workbook.limit) {
    throw new ExportRefusal(
      `A exportação Excel aceita até ${workbook.limit} registros por vez. Refine os filtros e tente novamente.`,
    );
  }
  const response = await workbook.request(signal);
  assertSameSession();
  saveSpreadsheetResponse(response, fileName);
}

/** Throws, without saving, if the user or Portal changes during the export. */
export async function saveGridPdf<Row>(
  source: GridExportSource<Row>,
  { user, portal }: SessionRecord,
  queryClient: QueryClient,
  signal: AbortSignal,
): Promise<void> {
  const generatedAt = new Date();
  const assertExporterIsHere = createSameSessionAssertion();
  const { title, names, columns, loadRows, filters, acrossPortals } = source;
  const rows = formatRowsForExport(await loadRows(signal), columns, 'pdfText');
  const brandBaseUrl = '/brand/';
  const branding = acrossPortals
    ? await loadProductLogoBranding(brandBaseUrl)
    : await loadGridPdfBranding({
        empresaId: user.empresa_id,
        getCurrentEmpresaId: getCurrentPortalId,
        queryClient,
        brandBaseUrl,
      });
  signal.throwIfAborted();
  // lazy-loaded with the first report, as most users never need it
  const { exportGridPdf } = await loadChunk(() => import('../pdf/gridPdfReport'));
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
