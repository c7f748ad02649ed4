/** Exports the planners' list of executions as a spreadsheet, with the columns that are shown. */
import writeSheet from 'write-excel-file/node';
import type { ExecutionRecord } from '../../../../src/form/records/executionRecords';
import { EXECUTION_STATUSES } from '../../../../src/form/statuses';
import { formatExecutionNumber } from '../../../../src/text/executionNumbers';
import { formatSaoPauloDateTime, isoDateToBr } from '../../../../src/text/time/dates';
import { codeAndName } from './filters';

/**
 * Skips empty parts along with their separator.
 */
const joinParts = (separator: string, ...parts: (string | null)[]) => parts.filter(Boolean).join(separator);

/**
 * The text of each column by its key. An entry may return null or an empty text, for which
 * `buildExecutionsSheet` puts a dash. A column needs an entry here before it can be exported.
 */
const CELL_TEXTS: Partial<Record<string, (record: ExecutionRecord) => string | null>> = {
  numero_execucao: ({ numero_execucao }) => formatExecutionNumber(numero_execucao),
  formulario_nome: ({ formulario_nome }) => formulario_nome,
  alvo_nome: ({ alvo_codigo_externo, alvo_nome }) => codeAndName(alvo_codigo_externo, alvo_nome),
  responsavel_alvo: (record) => codeAndName(record.responsavel_alvo_codigo, record.responsavel_alvo_nome),
  alvo_documento: ({ alvo_cadastro_cpf_cnpj }) => alvo_cadastro_cpf_cnpj,
  // Street and number are joined first, so that the comma stays between them. With no complement
  // and no postcode the result reads like "Rua A, 10 · Centro".
  alvo_endereco: (record) =>
    joinParts(
      ' · ',
      joinParts(', ', record.alvo_cadastro_endereco, record.alvo_cadastro_numero),
      record.alvo_cadastro_complemento,
      record.alvo_cadastro_bairro,
      record.alvo_cadastro_cep,
    ),
  alvo_cidade_uf: (record) => joinParts(' / ', record.alvo_cadastro_cidade, record.alvo_cadastro_estado),
  alvo_contato: (record) =>
    joinParts(' · ', record.alvo_cadastro_contato_nome, record.alvo_cadastro_contato_telefone),
  equipe_nome: ({ equipe_nome }) => equipe_nome,
  usuario_nome: ({ usuario_nome }) => usuario_nome,
  executor_real: (record) => codeAndName(record.finalizado_por_codigo, record.finalizado_por_nome),
  status: ({ status }) => EXECUTION_STATUSES[status].label,
  localizacao: describeLocations,
  // Whether the form has a score at all is decided first. A scored execution without a result yet
  // gives null and so a dash, while a result of 0 becomes the text "0" and is shown.
  nota_final: ({ resumo_pontuacao, nota_final }) =>
    resumo_pontuacao.tem_pontuacao ? (nota_final?.toLocaleString('pt-BR') ?? null) : 'Não pontuável',
  data_programada: (record) =>
    joinParts(' - ', isoDateToBr(record.data_programada_data), record.data_programada_hora),
  created_at: ({ created_at }) => formatSaoPauloDateTime(created_at),
  iniciado_em: ({ iniciado_em }) => formatSaoPauloDateTime(iniciado_em),
  finalizado_em: ({ finalizado_em }) => formatSaoPauloDateTime(finalizado_em),
};

/**
 * Goes by the latitudes, which `saveLocation` sets to null when a capture has no coordinates. A
 * failed attempt to locate therefore reads as not recorded.
 */
function describeLocations({ latitude_inicio, latitude_fim }: ExecutionRecord): string {
  if (latitude_inicio !== null) return latitude_fim !== null ? 'Início e conclusão' : 'Somente início';
  return latitude_fim !== null ? 'Somente conclusão' : 'Não registrada';
}

export interface SheetColumn {
  key: string;
  label: string;
}

export const isKnownColumn = (key: unknown): key is string => typeof key === 'string' && key in CELL_TEXTS;

/** All cells are text, so that nothing that users have typed is run as a formula. */
export function buildExecutionsSheet(records: ExecutionRecord[], columns: SheetColumn[]): Promise<Buffer> {
  // Headings and cells are both mapped from `columns`, which keeps them aligned and in the order
  // requested.
  const headings = columns.map(({ label }) => ({ value: label, type: String, fontWeight: 'bold' as const }));
  // The `||` is deliberate: it replaces empty texts as well as null, and also covers a key without
  // an entry. A `??` would leave blank cells.
  const rows = records.map((record) =>
    columns.map(({ key }) => ({ value: CELL_TEXTS[key]?.(record) || '—', type: String })),
  );
  // The column widths are a separate list, matched by position, so it needs one entry per column.
  return writeSheet([headings, ...rows], { columns: columns.map(() => ({ width: 24 })) }).toBuffer();
}
