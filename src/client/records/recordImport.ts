/** What the server says of a spreadsheet of people or targets, before and after it has been taken over. */
import { type Description, list, needed, number, type Read, record, text, whole } from '../../text/data/door';

export type ImportAction = 'CRIAR' | 'ATUALIZAR' | 'SEM_ALTERACAO' | 'ERRO';

/** What each row says of itself, beside its cells. */
export const importedRow = record({
  linha: number(),
  /** An `ImportAction`, or one that this version doesn't know. */
  acao: text(),
  erros: list(needed.text),
});

export const recordImportPreview = <Row>(row: Description<Row>) =>
  record({
    summary: whole(
      record({
        totalLinhas: number(),
        linhasValidas: number(),
        linhasComErro: number(),
        criar: number(),
        atualizar: number(),
        semAlteracao: number(),
      }),
    ),
    rows: list(row),
    /** About the whole file. */
    avisos: list(needed.text),
  });
export type RecordImportPreview<Row> = Read<ReturnType<typeof recordImportPreview<Row>>>;

export const recordImportResult = record({
  summary: whole(
    record({ criadas: number(), atualizadas: number(), semAlteracao: number(), ignoradas: number() }),
  ),
});
export type RecordImportResult = Read<typeof recordImportResult>;
