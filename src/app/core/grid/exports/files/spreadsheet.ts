import type { Feature } from 'write-excel-file/universal';
import { loadChunk } from '../../../lazyLoading/loadChunk';

export interface SpreadsheetTable {
  /** Becomes the sheet's name. */
  title: string;
  headers: string[];
  /** Cell texts of each record, in the order of `headers`. */
  rows: string[][];
}

/** Shortens the name and replaces characters that spreadsheet programs reject in it. */
export function toSheetName(title: string): string {
  return title.replace(/[\\/?*[\]:]/g, ' ').slice(0, 31);
}

const getColumnWidth = (header: string) => Math.max(14, Math.min(42, header.length + 6));

/** Author and creation date, in the file's metadata. */
function buildSpreadsheetMetadata(createdAt: Date): Feature<Blob> {
  const path = 'docProps/core.xml';
  const namespace = 'http://schemas.openxmlformats.org/package/2006';
  return {
    files: {
      transform: {
        '[Content_Types].xml': {
          insert: () =>
            `<Override PartName="/${path}" ContentType="application/vnd.openxmlformats-package.core-properties+xml"/>`,
        },
        '_rels/.rels': {
          insert: () =>
            `<Relationship Id="rId-properties" Type="${namespace}/relationships/metadata/core-properties" Target="${path}"/>`,
        },
      },
      write: {
        files: () => ({
          [path]:
            '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>' +
            `<cp:coreProperties xmlns:cp="${namespace}/metadata/core-properties" xmlns:dc="http://purl.org/dc/elements/1.1/" xmlns:dcterms="http://purl.org/dc/terms/" xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance">` +
            '<dc:creator>Tovalin</dc:creator>' +
            `<dcterms:created xsi:type="dcterms:W3CDTF">${createdAt.toISOString()}</dcterms:created>` +
            '</cp:coreProperties>',
        }),
      },
    },
  };
}

export async function createSpreadsheet(
  { title, headers, rows }: SpreadsheetTable,
  createdAt: Date,
): Promise<Blob> {
  // lazy-loaded with the first export, as most users never need it
  const { default: writeExcelFile } = await loadChunk(() => import('write-excel-file/universal'));
  const headerRow = headers.map((value) => ({ value, fontWeight: 'bold', alignVertical: 'center' }) as const);
  // cells are stored as text, so that "000128" keeps its zeros and "=1+1" isn't a formula
  const body = rows.map((row) => row.map((value) => ({ value, type: String })));
  return writeExcelFile(
    [headerRow, ...body],
    { sheet: toSheetName(title), columns: headers.map((header) => ({ width: getColumnWidth(header) })) },
    // without a font name, spreadsheet programs use different fonts for the bold header and the rows
    { fontFamily: 'Calibri', fontSize: 11, features: [buildSpreadsheetMetadata(createdAt)] },
  ).toBlob();
}
