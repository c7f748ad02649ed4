/** Describes what the server did when answers or files sent by a phone differed from those on the server. */
import type {
  ComparedValue,
  PhonePackageReport,
  ReportedAnswer,
} from '../../../../client/records/executionEvents';

import { asText } from '../../../../text/cells';

/**
 * A disposition that isn't listed gets the general sentence in summarizePhoneSubmission.
 */
const DISPOSITIONS: Partial<Record<string, string>> = {
  DISCARDED_DELETED: 'Trabalho Mobile descartado: execução excluída no servidor.',
  DISCARDED_TERMINAL: 'Trabalho Mobile descartado: execução já encerrada.',
  PREVIOUSLY_APPLIED: 'Pacote já aplicado pelo contrato anterior; dados preservados.',
};

export function summarizePhoneSubmission(report: PhonePackageReport): string[] {
  const { disposition, counts, media_counts: media, finalization, detalhes_restritos } = report;
  // Optional lines become null or false when their condition isn't met, which keeps the display
  // order readable in one place.
  const lines = [
    DISPOSITIONS[disposition] ?? 'Banco preservado; respostas Mobile ausentes foram complementadas.',
    `Aceitas: ${counts.applied}. Equivalentes: ${counts.equivalent}. Mantidas no banco: ${counts.kept_database}. Descartadas: ${counts.discarded}.`,
    media &&
      `Mídias — Aceitas: ${media.applied}. Mantidas no banco: ${media.kept_database}. Descartadas: ${media.discarded}.`,
    !finalization.performed && 'O processamento do pacote não representa uma nova finalização da execução.',
    detalhes_restritos && 'Valores protegidos pelas permissões de leitura das respostas.',
  ];
  // Removes the placeholders of the omitted lines, so callers get strings only.
  return lines.filter((line) => typeof line === 'string');
}

/** Outcomes in which the worker's answer wasn't saved. Answers with other outcomes aren't listed. */
export const ANSWER_OUTCOMES: Partial<Record<string, string>> = {
  KEEP_DATABASE: 'Valor do banco mantido',
  DISCARD_TERMINAL: 'Descartada por estado encerrado',
  DISCARD_DELETED: 'Descartada por exclusão da execução',
};

/**
 * As with answers, a decision without a text here keeps the file out of the list.
 */
export const MEDIA_OUTCOMES: Partial<Record<string, string>> = {
  KEEP_DATABASE: 'Mídia existente no banco mantida',
  DISCARD_TERMINAL: 'Mídia descartada por estado encerrado',
  DISCARD_DELETED: 'Mídia não aplicada por exclusão da execução',
};

/** Labels of answer options by id, as compared answers only contain ids. */
export type OptionLabels = ReadonlyMap<string, string>;

/**
 * The server's display text wins on each side separately. A text of spaces counts as missing, and
 * the value itself is then formatted.
 */
export function formatComparedAnswers(row: ReportedAnswer, labels: OptionLabels) {
  return {
    server: row.server_display.trim() ? row.server_display : formatComparedValue(row.server, labels),
    phone: row.mobile_display.trim() ? row.mobile_display : formatComparedValue(row.mobile, labels),
  };
}

function formatComparedValue(value: ComparedValue, labels: OptionLabels): string {
  // No value at all differs from an empty answer, which is a value with the state 'EMPTY'.
  if (!value) return 'Não comparável';
  if (value.state === 'EMPTY') return 'Vazio';
  const { payload } = value;
  const { valor_booleano, opcao_id, opcao_ids } = payload;
  // An unknown id is never shown itself. With a label for 'a' only, ['a', 'b'] becomes "Sim, com
  // ressalvas, Opção selecionada".
  const optionText = (id: string) => labels.get(id) || 'Opção selecionada';
  // Tested by type rather than truthiness, as false is an answer too and must read "Não".
  if (typeof valor_booleano === 'boolean') return valor_booleano ? 'Sim' : 'Não';
  if (typeof opcao_id === 'string') return optionText(opcao_id);
  if (Array.isArray(opcao_ids)) return opcao_ids.map(optionText).join(', ');
  // Payloads of other kinds are shown as all their values, joined in the order of their keys.
  return Object.values(payload).map(asText).join(', ');
}
