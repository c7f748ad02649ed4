/** Shared by the imports of users and targets from spreadsheets. */
import type { FastifyReply } from 'fastify';
import type {
  ImportAction,
  RecordImportPreview,
  RecordImportResult,
} from '../../../src/client/records/recordImport';
import { isRecord } from '../../../src/text/data/records';
import { Failure } from './failures';
import { importRows, type SheetRow, streamImport } from './spreadsheets';

/** Whether a cell says [LIMPAR], which clears the stored value. A blank cell keeps it. */
export const isClearMark = (cell: string | null) => cell?.toUpperCase() === '[LIMPAR]';

/** Finds texts that a column has more than once. Their rows are refused, as any of them could be the right one. */
export function findDuplicates(cells: (string | null)[]): Set<string | null> {
  const [seen, repeated] = [new Set<string | null>(), new Set<string | null>()];
  for (const cell of cells) if (cell !== null) (seen.has(cell) ? repeated : seen).add(cell);
  return repeated;
}

/**
 * Adds the column to an error: messages are written to be shown beside their field, but the preview lists them by row.
 */
export function formatRowError(failure: unknown, labels: Record<string, string>): string {
  if (!(failure instanceof Failure)) throw failure;
  const { message, details } = failure;
  const [field = ''] =
    isRecord(details) && isRecord(details.fieldErrors) ? Object.keys(details.fieldErrors) : [];
  const label = labels[field];
  return label ? `${label}: ${message}` : message;
}

export function buildImportPreview<Row extends { acao: string }>(rows: Row[]): RecordImportPreview<Row> {
  const count = (action: ImportAction) => rows.filter(({ acao }) => acao === action).length;
  const linhasComErro = count('ERRO');
  return {
    summary: {
      totalLinhas: rows.length,
      linhasValidas: rows.length - linhasComErro,
      linhasComErro,
      criar: count('CRIAR'),
      atualizar: count('ATUALIZAR'),
      semAlteracao: count('SEM_ALTERACAO'),
    },
    rows,
    avisos: [],
  };
}

/**
 * Imports the rows and streams the progress. `importRow` validates each row again, as earlier rows may have changed the
 * data.
 */
export function streamRecordImport(
  reply: FastifyReply,
  rows: SheetRow[],
  importRow: (row: SheetRow) => ImportAction,
) {
  const done: Record<ImportAction, number> = { CRIAR: 0, ATUALIZAR: 0, SEM_ALTERACAO: 0, ERRO: 0 };
  return streamImport(reply, async (report): Promise<RecordImportResult> => {
    await importRows(
      rows,
      (row) => {
        done[importRow(row)] += 1;
      },
      report,
    );
    return {
      summary: {
        criadas: done.CRIAR,
        atualizadas: done.ATUALIZAR,
        semAlteracao: done.SEM_ALTERACAO,
        ignoradas: done.ERRO,
      },
    };
  });
}
