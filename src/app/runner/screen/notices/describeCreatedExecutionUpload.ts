/** Says whether the server has accepted an execution that was created on this phone. */
import { localFirstReadOnlyNotice } from '../../../../form/localFirstState';
import {
  CREATED_CANCELLED,
  formatRefusals,
  isExecutionEndedElsewhere,
  isExecutionPartlySent,
  isExecutionRefused,
} from '../../../../offline/creation/createdRefusals';
import type { OfflineCreatedExecution } from '../../../../offline/creation/creationRecords';
import { inflect, phrase } from '../../../../text/words/agreement';
import type { PortalWords } from '../../../core/vocabulary/portalWords';

export interface CreatedNoticeText {
  severity: 'info' | 'warning';
  text: string;
  /** The server's reason for refusing the execution or some of its answers. */
  refusal?: string;
  /** Whether the form lacks photos and files, which were sent and are no longer on this phone. */
  hidesSentFiles?: boolean;
}

/**
 * Added only where the execution itself has ended or been withdrawn on the server, so nothing more
 * will be sent.
 */
const PRESERVED =
  'O que foi preenchido aqui continua neste aparelho, somente para consulta. Você pode descartar os dados locais na Fila de envio.';

/** Returns null if there is nothing to tell the worker. */
export function describeCreatedExecutionUpload(
  entry: OfflineCreatedExecution,
  { execution }: Pick<PortalWords, 'execution'>,
): CreatedNoticeText | null {
  const refusal = formatRefusals(entry);
  const isFinished = entry.localStatus === 'FINALIZADA_LOCALMENTE';
  // Needs both conditions: an execution finished here that has a server id gives true; one still
  // being filled in, or without an id, gives false.
  const hidesSentFiles = isFinished && entry.serverExecutionId !== null;
  // Checked first, because a partly sent execution may also have ended elsewhere. It then still
  // needs the list of refused answers, which the next branch leaves out.
  if (isExecutionPartlySent(entry)) {
    const text = isExecutionEndedElsewhere(entry)
      ? `${phrase('Esta', execution)} foi ${inflect('encerrada', execution)} no servidor sem estas respostas, que continuam neste aparelho:`
      : `O servidor recebeu ${phrase('esta', execution)}, mas não estas respostas. Elas continuam neste aparelho:`;
    return { severity: 'warning', text, refusal, hidesSentFiles };
  }
  if (isExecutionEndedElsewhere(entry) && isExecutionRefused(entry)) {
    // One error code means cancelled. Any other leaves open whether the execution was deleted or
    // reassigned, so the text names both.
    const ending =
      entry.errorCode === CREATED_CANCELLED
        ? `${phrase('Esta', execution)} foi ${inflect('cancelada', execution)} no servidor.`
        : `${phrase('Esta', execution)} foi ${inflect('excluída', execution)} no servidor ou ${inflect('atribuída', execution)} a outra pessoa.`;
    return { severity: 'warning', text: `${ending} ${PRESERVED}` };
  }
  // Only refusals that may still be overcome get here, hence the promise of another attempt.
  if (isExecutionRefused(entry)) {
    const text = isFinished
      ? `${inflect('Finalizada', execution)} no aparelho. O servidor recusou o envio, que será tentado de novo automaticamente:`
      : 'O servidor recusou o envio. Você pode continuar: tudo fica neste aparelho e será enviado de novo automaticamente.';
    return { severity: 'warning', text, refusal, hidesSentFiles };
  }
  // The execution as a whole wasn't refused, but there are refusals to report, so they concern
  // single answers.
  if (refusal) {
    const text =
      'O restante é enviado, mas estas respostas, que o servidor não aceita, continuam neste aparelho:';
    return { severity: 'warning', text, refusal, hidesSentFiles };
  }
  // Without a refusal, an execution that is still being filled in needs no notice.
  if (!isFinished) return null;
  // Only `SYNCED` counts as processed by the server; any other sync state is described as finished
  // on the phone alone.
  const state = entry.syncState === 'SYNCED' ? 'PROCESSADA_SERVIDOR' : 'FINALIZADA_LOCALMENTE';
  return { severity: 'info', text: localFirstReadOnlyNotice(state) ?? '', hidesSentFiles };
}
