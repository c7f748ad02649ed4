/** Creates the PDF of an execution, with questions, answers and the number of files. */
import { formatAnswer } from '../../../../src/form/answerTexts';
import type { FormQuestion } from '../../../../src/form/records/formRecords';
import { formatExecutionNumber } from '../../../../src/text/executionNumbers';
import { formatSaoPauloDateTime } from '../../../../src/text/time/dates';
import type { Execution } from '../../data/executions';
import { findAnswer } from '../filling/answers';
import { mediaOfQuestion } from '../filling/media';
import { buildExecutionStructure } from '../structure';

export const pdfFileNameOf = ({ record }: Execution) =>
  `${record.formulario_nome} ${formatExecutionNumber(record.numero_execucao)}.pdf`;

/**
 * The title is drawn at a fixed height, and the facts start just below it because of `startY`. The
 * section tables give no start, so autoTable puts each one under the table before it and adds
 * pages as needed.
 */
export async function createExecutionPdf(execution: Execution): Promise<Buffer> {
  // loaded for the first PDF only, as these libraries would delay every start of the backend
  const [{ jsPDF }, { autoTable }] = await Promise.all([import('jspdf'), import('jspdf-autotable')]);
  const { record } = execution;
  const pdf = new jsPDF();
  pdf
    .setFontSize(14)
    .text(`${formatExecutionNumber(record.numero_execucao)} - ${record.formulario_nome}`, 14, 16);
  // One row each. The score is compared with null, so a score of 0 is still printed, whereas an
  // empty remark is left out.
  const facts = [
    `${record.alvo_codigo_externo} - ${record.alvo_nome}`,
    `${record.finalizado_por_nome ?? record.designado_nome}, ${formatSaoPauloDateTime(record.finalizado_em)}`,
    ...(record.nota_final === null ? [] : [`Pontuação: ${record.nota_final.toLocaleString('pt-BR')}`]),
    ...(record.observacao_final ? [record.observacao_final] : []),
  ];
  autoTable(pdf, { startY: 22, theme: 'plain', body: facts.map((fact) => [fact]) });
  for (const { nome, questions, aplicavel } of buildExecutionStructure(record, true).sections) {
    // Only an explicit false hides a question. If the form says nothing about the PDF, the
    // question is printed.
    const shown = questions.filter((question) => question.aplicavel && question.exibir_no_pdf !== false);
    // Without this, a section whose questions are all hidden would leave a heading with no rows.
    if (!aplicavel || shown.length === 0) continue;
    autoTable(pdf, {
      head: [[{ content: nome, colSpan: 2 }]],
      body: shown.map((question) => [question.titulo, formatAnswerForPdf(execution, question)]),
    });
  }
  return Buffer.from(pdf.output('arraybuffer'));
}

/**
 * Joins the parts that exist, one per line. A photo question with three files and no answer gives
 * "Fotos: 3"; with nothing at all, the cell shows a dash.
 */
function formatAnswerForPdf(execution: Execution, question: FormQuestion): string {
  const answer = findAnswer(execution.record, question.id);
  const files = mediaOfQuestion(execution, question).length;
  const isPhoto = question.tipo_pergunta_codigo === 'FOTO' || question.exige_foto;
  const texts = [
    answer && formatAnswer(question, answer),
    answer?.observacao,
    files > 0 && `${isPhoto ? 'Fotos' : 'Arquivos'}: ${files}`,
  ];
  return texts.filter(Boolean).join('\n') || '—';
}
