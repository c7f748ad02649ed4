/*
 * Downloads a form as an HTML package and shows a notice on success, while `useBusyAction` tracks
 * the running export. If the download fails, the error details are searched for the question
 * concerned, which is then added to the error text.
 */
import { apiPath } from '../../../client/apiPath';
import { errorText, normaliseError } from '../../../client/errors';
import type { FormRecord } from '../../../form/authoring/records';
import { parse, record, text } from '../../../text/data/schema';
import { downloadFile } from '../../core/media/mediaDownloads';
import { useBusyAction } from '../../core/saving/useBusyAction';
import { showSuccessNotice } from '../../core/widgets/notices/notice';

/** Downloads forms as signed packages, which other Portals can import. */
export function useFormExport() {
  const { busy, run } = useBusyAction();

  // A failed download throws, so the success notice is not reached and the failure goes on to
  // `run`.
  async function exportForm(row: FormRecord) {
    await downloadFormPackage(row);
    showSuccessNotice(`Modelo de formulário "${row.nome}" exportado com sucesso.`);
  }

  return { isExporting: busy, exportForm: (row: FormRecord) => run(() => exportForm(row)) };
}

async function downloadFormPackage({ id, codigo }: FormRecord) {
  // Dots in the code become underscores, so that the only dot left is that of the extension:
  // FRM.01 becomes FRM_01. An empty code is replaced by FORM.
  const fallbackName = `tovalin-formulario-${codigo.replaceAll('.', '_') || 'FORM'}.html`;
  const asPage = { params: { formato: 'html' }, headers: { Accept: 'text/html' } };
  await downloadFile(apiPath`/formularios/${id}/exportar`, fallbackName, asPage).catch(
    rethrowWithQuestionTitle,
  );
}

const failedQuestion = record({ pergunta_titulo: text(), pergunta_id: text() });

/** Adds the question that caused the failure to the error text, as a form can have hundreds of them. */
function rethrowWithQuestionTitle(failure: unknown): never {
  const { details } = normaliseError(failure);
  // Details of another shape leave both fields undefined, and the original failure is then thrown
  // on. The id is used only if there is no title.
  const { pergunta_titulo: title, pergunta_id: id } = parse(failedQuestion, details) ?? {};
  const question = title ? `"${title}"` : id;
  throw question ? new Error(`${errorText(failure)} (pergunta: ${question})`) : failure;
}
