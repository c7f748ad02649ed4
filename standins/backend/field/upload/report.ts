/** Builds the timeline entry about an execution that was uploaded from a phone. */
import { formatAnswer } from '../../../../src/form/answerTexts';
import { sanitizeFileName } from '../../../../src/form/fileChecks';
import type { FormQuestion } from '../../../../src/form/records/formRecords';
import type {
  AnswerCell,
  DbFirstReceipt,
  PackageMediaItem,
} from '../../../../src/form/records/uploadRecords';

/**
 * countDecisions tallies only the first three values. An item with either DISCARD value still gets
 * its row in the report but appears in none of those counts.
 */
export type Decision = 'APPLIED' | 'EQUIVALENT' | 'KEEP_DATABASE' | 'DISCARD_TERMINAL' | 'DISCARD_DELETED';

export interface ReportedAnswer {
  question: FormQuestion;
  decision: Decision;
  /** The server's answer before the upload. */
  server: AnswerCell;
  mobile: AnswerCell;
}

export interface ReportedMedia {
  item: PackageMediaItem;
  question: FormQuestion;
  decision: Decision;
}

/**
 * Titles and display texts are worked out while the report is built and kept beside the raw cells,
 * so a row can be shown without looking up the question.
 */
const toAnswerRows = (treated: ReportedAnswer[]) =>
  treated.map(({ question, decision, server, mobile }) => ({
    question_id: question.id,
    question_title: question.titulo,
    decision,
    server,
    mobile,
    server_display: formatCell(question, server),
    mobile_display: formatCell(question, mobile),
  }));

/**
 * The file name comes with the package, so the row holds only its sanitized form.
 */
const toMediaRows = (treated: ReportedMedia[]) =>
  treated.map(({ item, question, decision }) => ({
    client_upload_id: item.client_upload_id,
    question_title: question.titulo,
    media_type: item.tipo,
    filename_sanitized: sanitizeFileName(item.name),
    decision,
  }));

/** Contains all details, as everybody who may read the timeline may also read the answers. */
export const buildUploadReport = (
  told: Pick<DbFirstReceipt, 'disposition' | 'finalization' | 'counts'>,
  media_counts: DbFirstReceipt['media_counts'],
  answers: ReportedAnswer[],
  media: ReportedMedia[],
) => ({
  processamento_mobile: {
    ...told,
    media_counts: media_counts ?? null,
    detalhes_restritos: false,
    rows: toAnswerRows(answers),
    media_rows: toMediaRows(media),
  },
});

/**
 * Needs nothing but the decision, so answers and media can share it. One APPLIED and three
 * EQUIVALENT answers give applied 1, equivalent 3 and kept_database 0.
 */
export function countDecisions(treated: { decision: Decision }[]) {
  const count = (wanted: Decision) => treated.filter(({ decision }) => decision === wanted).length;
  return {
    applied: count('APPLIED'),
    equivalent: count('EQUIVALENT'),
    kept_database: count('KEEP_DATABASE'),
  };
}

function formatCell(question: FormQuestion, cell: AnswerCell): string | null {
  // An EMPTY cell has no payload, so this case has to be settled before the payload is read.
  if (cell.state === 'EMPTY') return null;
  // The payload's observacao stands in only if formatAnswer gives null or undefined; an empty text
  // would be kept.
  return formatAnswer(question, cell.payload) ?? cell.payload.observacao ?? null;
}
