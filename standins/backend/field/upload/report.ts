/** What the timeline tells of a finished package from a phone. */
import { ANSWER_VALUE_FIELD } from '../../../../src/form/answers';
import { sanitizeFileName } from '../../../../src/form/fileChecks';
import { activeQuestionOptions, questionTypeOf } from '../../../../src/form/formItems';
import type { FormQuestion } from '../../../../src/form/formRecords';
import type { AnswerCell, DbFirstReceipt, PackageMediaItem } from '../../../../src/form/uploadRecords';
import { isoDateToBr } from '../../../../src/text/time/dates';

export type Decision = 'APPLIED' | 'EQUIVALENT' | 'KEEP_DATABASE' | 'DISCARD_TERMINAL' | 'DISCARD_DELETED';

export interface ReportedAnswer {
  question: FormQuestion;
  decision: Decision;
  /** What the database held before. */
  server: AnswerCell;
  mobile: AnswerCell;
}

export interface ReportedMedia {
  item: PackageMediaItem;
  question: FormQuestion;
  decision: Decision;
}

const answerRows = (treated: ReportedAnswer[]) =>
  treated.map(({ question, decision, server, mobile }) => ({
    question_id: question.id,
    question_title: question.titulo,
    decision,
    server,
    mobile,
    server_display: display(question, server),
    mobile_display: display(question, mobile),
  }));

const mediaRows = (treated: ReportedMedia[]) =>
  treated.map(({ item, question, decision }) => ({
    client_upload_id: item.client_upload_id,
    question_title: question.titulo,
    media_type: item.tipo,
    filename_sanitized: sanitizeFileName(item.name),
    decision,
  }));

/** As the timeline shows it; whoever reads it there is asked for rights then. */
export const phoneReport = (
  told: Pick<DbFirstReceipt, 'disposition' | 'finalization' | 'counts'>,
  media_counts: DbFirstReceipt['media_counts'],
  answers: ReportedAnswer[],
  media: ReportedMedia[],
) => ({
  processamento_mobile: {
    ...told,
    media_counts: media_counts ?? null,
    detalhes_restritos: false,
    rows: answerRows(answers),
    media_rows: mediaRows(media),
  },
});

export function countsOf(treated: { decision: Decision }[]) {
  const count = (wanted: Decision) => treated.filter(({ decision }) => decision === wanted).length;
  return {
    applied: count('APPLIED'),
    equivalent: count('EQUIVALENT'),
    kept_database: count('KEEP_DATABASE'),
  };
}

function display(question: FormQuestion, cell: AnswerCell): string | null {
  if (cell.state === 'EMPTY') return null;
  const field = ANSWER_VALUE_FIELD[questionTypeOf(question)];
  const value = field && cell.payload[field];
  if (value == null) return cell.payload.observacao ?? null;
  switch (field) {
    case 'valor_booleano':
      return value ? 'Sim' : 'Não';
    case 'valor_numero':
      return Number(value).toLocaleString('pt-BR', { maximumFractionDigits: 4 });
    case 'valor_data':
      return isoDateToBr(String(value));
    case 'valor_hora':
      return String(value).replace(/:00$/, '');
    case 'opcao_id':
    case 'opcao_ids': {
      const chosen = [value].flat();
      const options = activeQuestionOptions(question).filter(({ id }) => chosen.includes(id));
      return options.map(({ descricao }) => descricao).join(', ');
    }
    default:
      return String(value);
  }
}
