/** What has become of an execution that was created on this phone, on its way to the server. */
import { localFirstReadOnlyNotice } from '../../../../form/localFirstState';
import {
  isRefused,
  isSentInPart,
  type OfflineCreatedExecution,
} from '../../../../offline/creation/creationRecords';
import { refusalText } from '../../../../offline/creation/refusalText';

export interface CreatedNoticeText {
  severity: 'info' | 'warning';
  text: string;
  /** The server's own words. */
  refusal?: string;
}

/** Null while there is nothing that the worker doesn't expect. */
export function createdNotice(entry: OfflineCreatedExecution): CreatedNoticeText | null {
  const refusal = refusalText(entry);
  const isFinished = entry.localStatus === 'FINALIZADA_LOCALMENTE';
  if (isSentInPart(entry)) {
    const text = 'O servidor recebeu esta execução, mas não estas respostas. Elas continuam neste aparelho:';
    return { severity: 'warning', text, refusal };
  }
  if (isRefused(entry)) {
    const text = isFinished
      ? 'Finalizada no aparelho. O servidor recusou o envio, que será tentado de novo automaticamente:'
      : 'O servidor recusou o envio. Você pode continuar: tudo fica neste aparelho e será enviado de novo automaticamente.';
    return { severity: 'warning', text, refusal };
  }
  if (refusal) {
    const text = 'O servidor não aceita estas respostas, que continuam neste aparelho. O restante é enviado:';
    return { severity: 'warning', text, refusal };
  }
  if (!isFinished) return null;
  const state = entry.syncState === 'SYNCED' ? 'PROCESSADA_SERVIDOR' : 'FINALIZADA_LOCALMENTE';
  return { severity: 'info', text: localFirstReadOnlyNotice(state, null) ?? '' };
}
