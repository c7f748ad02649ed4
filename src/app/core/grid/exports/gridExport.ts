/** Turns the rows that a grid's filters select into a file. */
import type { QueryClient } from '@tanstack/react-query';
import type { SessionRecord } from '../../../../client/records/account';
import { SessionStore } from '../../../../client/session/sessionStore';
import { type GridColumnDefinition, gridExportTable } from '../gridColumns';
import { GridPdfPortalChangedError, loadGridPdfBranding } from '../pdf/gridPdfBranding';
import type { GridPdfFilter } from '../pdf/gridPdfLayout';
import { exportGridPdf } from '../pdf/gridPdfReport';
import { EXPORT_TIME_ZONE, gridPdfFileName, spreadsheetFileName } from './exportTexts';
import { saveFile } from './saveFile';
import { createSpreadsheet } from './spreadsheet';

export interface GridExportSource<Row> {
  /** What the rows are called: names the report, the sheet and the files. */
  title: string;
  /** The visible columns, in their order. */
  columns: GridColumnDefinition<Row>[];
  /** How many rows the filters select. Until that is known, nothing can be exported. */
  recordCount: number | undefined;
  /** All of them, not only those of the page shown. */
  loadRows: () => Row[] | Promise<Row[]>;
  filters: GridPdfFilter[];
}

export async function saveGridSpreadsheet<Row>(source: GridExportSource<Row>): Promise<void> {
  const now = new Date();
  const { title, columns, loadRows } = source;
  const table = gridExportTable(await loadRows(), columns);
  saveFile(await createSpreadsheet({ title, ...table }, now), spreadsheetFileName(title, now));
}

/** Fails with GridPdfPortalChangedError, and saves nothing, when the Portal changes meanwhile. */
export async function saveGridPdf<Row>(
  source: GridExportSource<Row>,
  { user, portal }: SessionRecord,
  queryClient: QueryClient,
): Promise<void> {
  const generatedAt = new Date();
  const { title, columns, loadRows, filters } = source;
  const getCurrentEmpresaId = () => SessionStore.get()?.user.empresa_id;
  const { rows } = gridExportTable(await loadRows(), columns);
  const branding = await loadGridPdfBranding({
    empresaId: user.empresa_id,
    getCurrentEmpresaId,
    queryClient,
    brandBaseUrl: '/brand/',
  });
  const saved = await exportGridPdf({
    title,
    portalName: portal?.empresa_id === user.empresa_id ? portal.nome : '—',
    generatedBy: user.nome || user.email || '—',
    generatedAt,
    timezone: EXPORT_TIME_ZONE,
    columns,
    rows,
    filters,
    branding,
    filename: gridPdfFileName(title, generatedAt),
    beforeDownload: () => getCurrentEmpresaId() === user.empresa_id,
  });
  if (!saved) throw new GridPdfPortalChangedError();
}
