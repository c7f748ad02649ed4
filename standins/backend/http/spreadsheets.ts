/** Reads and imports uploaded spreadsheets, and streams the progress. */
import { PassThrough } from 'node:stream';
import { setImmediate as otherCalls } from 'node:timers/promises';
import type { FastifyReply, FastifyRequest } from 'fastify';
import readSheets from 'read-excel-file/node';
import writeSheet from 'write-excel-file/node';
import { Failure, refusedValue } from './failures';
import { MB, readUploadedFile } from './uploads';

export const SHEET_TYPE = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

const LARGEST_FILE = 10 * MB;
const MOST_ROWS = 10_000;
const ROWS_BETWEEN_REPORTS = 20;

export interface SheetRow {
  /** Line number in the spreadsheet, where the headings are line 1. */
  linha: number;
  /** Returns the row's text in the column with this heading, or null if it is blank. */
  cell(heading: string): string | null;
}

export async function sendTemplate(reply: FastifyReply, headings: readonly string[]): Promise<Buffer> {
  const row = headings.map((value) => ({ value, fontWeight: 'bold' as const }));
  const columns = headings.map(({ length }) => ({ width: length + 6 }));
  reply.type(SHEET_TYPE);
  return writeSheet([row], { columns }).toBuffer();
}

export async function readUploadedSheet(
  request: FastifyRequest,
  requiredHeadings: readonly string[],
): Promise<SheetRow[]> {
  const bytes = await readUploadedFile(request, 'arquivo', LARGEST_FILE);
  // numbers stay texts, as codes may begin with zeros
  const sheets = await readSheets(bytes, { parseNumber: (text) => text }).catch(() => {
    throw refusedValue('Envie uma planilha .xlsx válida.', 'arquivo');
  });
  const [headings = [], ...rows] = sheets[0]?.data ?? [];
  const columnIndexes = new Map(headings.map((heading, place) => [String(heading ?? '').trim(), place]));
  const missing = requiredHeadings.filter((heading) => !columnIndexes.has(heading));
  if (missing.length > 0) throw refusedValue(`Faltam colunas na planilha: ${missing.join(', ')}.`, 'arquivo');
  if (rows.length > MOST_ROWS) {
    throw refusedValue(`A planilha pode ter no máximo ${MOST_ROWS} linhas.`, 'arquivo');
  }
  return rows.flatMap((cells, index) => {
    const cell = (heading: string) => formatCell(cells[columnIndexes.get(heading) ?? -1]);
    return cells.some((value) => value !== null) ? [{ linha: index + 2, cell }] : [];
  });
}

/** Formats dates and times, which arrive as `Date`. A time without a date has a day before 1900. */
function formatCell(value: unknown): string | null {
  if (!(value instanceof Date)) return String(value ?? '').trim() || null;
  const [day = '', time = ''] = value.toISOString().split('T');
  return day < '1900-01-01' ? time.slice(0, 5) : day;
}

type Report = (current: number, total: number) => void;

/** Imports the rows one by one, with pauses in which the server can answer other requests. */
export async function importRows(
  rows: SheetRow[],
  importRow: (row: SheetRow) => void,
  report: Report,
): Promise<void> {
  for (const [index, row] of rows.entries()) {
    importRow(row);
    if ((index + 1) % ROWS_BETWEEN_REPORTS !== 0) continue;
    report(index + 1, rows.length);
    await otherCalls();
  }
}

/** Streams the progress of an import to the client. The import goes on if the client disconnects. */
export function streamImport(reply: FastifyReply, work: (report: Report) => Promise<unknown>): PassThrough {
  const lines = new PassThrough();
  const say = (line: object) => lines.write(`${JSON.stringify(line)}\n`);
  work((current, total) => say({ type: 'progress', data: { current, total } }))
    .then((data) => say({ type: 'result', data }))
    .catch((failure: unknown) => {
      if (!(failure instanceof Failure)) console.error(failure);
      const error = failure instanceof Failure ? failure.message : 'Não foi possível concluir a importação.';
      say({ type: 'error', error });
    })
    .finally(() => lines.end());
  reply.type('application/x-ndjson');
  return lines;
}
