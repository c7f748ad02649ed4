/** What the server says of a spreadsheet of people or targets, before and after it has been taken over. */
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

/** What each row says of itself, beside its cells. */
export const importedRow = record({
  linha: number(),
  /** An `ImportAction`, or one that this version doesn't know. */
  acao: text(),
  erros: list(required.text),
});

export const recordImportPreview = <Row>(row: Schema<Row>) =>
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
    /** About the whole file. */
    avisos: list(required.text),
  });
export type RecordImportPreview<Row> = Infer<ReturnType<typeof recordImportPreview<Row>>>;

export const recordImportResult = record({
  summary: orDefaults(
    record({ criadas: number(), atualizadas: number(), semAlteracao: number(), ignoradas: number() }),
  ),
});
export type RecordImportResult = Infer<typeof recordImportResult>;
