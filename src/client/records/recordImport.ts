/** Schemas for importing users or targets from a spreadsheet: the preview and the result. */
import {
  type Infer,
  list,
  number,
  orDefaults,
  record,
  required,
  type Schema,
  text,
} from '../../text/data/schema';

export type ImportAction = 'CRIAR' | 'ATUALIZAR' | 'SEM_ALTERACAO' | 'ERRO';

/** Members of every imported row, besides its cells. */
export const importedRow = record({
  linha: number(),
  /** An `ImportAction`, or one that this version doesn't know. */
  acao: text(),
  erros: list(required.text),
});

export const buildImportPreviewSchema = <Row>(row: Schema<Row>) =>
  record({
    summary: orDefaults(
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
    /** Warnings about the whole file. */
    avisos: list(required.text),
  });
export type RecordImportPreview<Row> = Infer<ReturnType<typeof buildImportPreviewSchema<Row>>>;

export const recordImportResult = record({
  summary: orDefaults(
    record({ criadas: number(), atualizadas: number(), semAlteracao: number(), ignoradas: number() }),
  ),
});
export type RecordImportResult = Infer<typeof recordImportResult>;
