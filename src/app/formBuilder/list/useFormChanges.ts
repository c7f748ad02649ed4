/*
 * Offers the changes to whole forms: create, switch on or off, duplicate, and whatever else
 * `useRecordChanges` returns. That hook performs the actions, while this one supplies the
 * requests, the wording and the follow-up. Switching off runs in two stages: the form is saved as
 * inactive first, then the user is asked about executions still pending. The two stages are
 * independent, so a refusal or failure in the second leaves the form inactive.
 */
import { isCancel } from 'axios';
import { useState } from 'react';
import { dataIfAny } from '../../../client/answers';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { normaliseError } from '../../../client/errors';
import {
  cancelledExecutions,
  createdForm,
  type FormListItem,
  type FormRecord,
  formRecord,
  savedForm,
} from '../../../form/authoring/records';
import { countText } from '../../../text/numbers';
import { agree, phrase } from '../../../text/words/agreement';
import { makeOnce } from '../../core/grid/records/makeOnce';
import { useRecordChanges } from '../../core/grid/records/useRecordChanges';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { showSuccessNotice } from '../../core/widgets/notices/notice';
import { findSameForm } from '../formQueries';
import type { NewForm } from './NewFormDialog';

/**
 * Kept outside the hook because it depends on nothing but the values, so one function serves every
 * render.
 */
const postForm = (values: NewForm): Promise<FormRecord | undefined> =>
  dataIfAny(ApiClient.post('/formularios', values), createdForm);

/** Whoever only tries again when the answer got lost has two copies. The list is read anew, and shows the first. */
function leadToCopy(failure: unknown): never {
  // Only a broken connection leaves it open whether the copy was made. Cancelled requests and
  // failures that the server answered are passed on unchanged.
  if (isCancel(failure) || !normaliseError(failure).isNetworkError) throw failure;
  throw new Error('A conexão caiu antes da resposta. Confira na lista se a cópia já existe.');
}

/** What can be done with forms as a whole. */
export function useFormChanges({ Form, form, execution, Executions, executions }: PortalWords) {
  // The initialiser runs once per mounted component, so all renders share one `create` function.
  // Calling `makeOnce` directly in the body would build a new one on each render, and anything it
  // remembers between attempts would be lost.
  const [create] = useState(() => makeOnce(postForm, findSameForm));
  const records = useRecordChanges<FormRecord, NewForm>({
    endpoint: '/formularios',
    record: formRecord,
    create,
    changes: 'form',
    refusals: {
      FORM_IN_USE: `${phrase('Esta', form)} já possui histórico e não pode ser ${agree('excluída', form)}. Para impedir ${executions} adicionais, inative ${phrase('a', form)}.`,
    },
    removal: {
      title: `Excluir modelo de ${form}`,
      subject: ({ nome }) => nome,
      message: () => 'O modelo será inativado e deixará de aparecer para novas operações.',
      closesOnFailure: 'FORM_IN_USE',
    },
  });

  function switchOnOrOff(row: FormListItem) {
    // The target state comes from the row as displayed, and the request sends this one field only.
    const ativo = !row.ativo;
    return records.act([row], {
      send: () => dataIfAny(ApiClient.put(apiPath`/formularios/${row.id}`, { ativo }), savedForm),
      onDone(saved) {
        // An answer without data is treated as 0 pending executions and leads to the plain success
        // notice.
        const total = saved?.pendingExecutions.total ?? 0;
        // Switching on never asks, whatever the total. Switching off with a total of 2 opens the
        // question instead of the notice, so one of the two always appears.
        if (!ativo && total > 0) askAboutPending(row, total);
        else showSuccessNotice(`${Form} ${agree(ativo ? 'ativada' : 'inativada', form)} com sucesso.`);
      },
    });
  }

  // Starts a new action on the same row. Its promise isn't returned, so `switchOnOrOff` doesn't
  // wait for the user's decision.
  function askAboutPending(row: FormListItem, total: number) {
    const pending = countText(total, `${execution} pendente`, `${executions} pendentes`);
    records.act([row], {
      question: {
        title: `Cancelar ${executions} pendentes?`,
        subject: row.nome,
        message: `${total === 1 ? 'Existe' : 'Existem'} ${pending} ${phrase('desta', form)}. Deseja cancelar essas pendências?`,
        cancelText: 'Manter pendentes',
        confirmText: 'Cancelar pendentes',
        // Declining sends no request. The notice still confirms the inactivation, because the
        // success notice was skipped in favour of the question.
        onDeclined: () =>
          showSuccessNotice(
            `${Form} ${agree('inativada', form)}. ${Executions} pendentes ${agree('mantidas', executions)}.`,
          ),
      },
      send: () =>
        dataIfAny(ApiClient.post(apiPath`/formularios/${row.id}/cancelar-pendentes`), cancelledExecutions),
      doneText(cancelled) {
        // The defaults cover an answer without data, which reads as 0 cancelled and 0 ignored.
        const { canceled = 0, ignored = 0 } = cancelled ?? {};
        const counted = (count: number, word: string) => `${count} ${agree(word, execution)}(s)`;
        return `${Executions} pendentes ${agree('canceladas', executions)}: ${counted(canceled, 'cancelada')}, ${counted(ignored, 'ignorada')}.`;
      },
    });
  }

  return {
    ...records,
    switchOnOrOff,
    duplicate: (row: FormListItem) =>
      records.act([row], {
        // `leadToCopy` replaces the error before `act` receives it, so the user reads the advice
        // to check the list.
        send: () =>
          dataIfAny(ApiClient.post(apiPath`/formularios/${row.id}/duplicar`), formRecord).catch(leadToCopy),
        // An empty name in the answer is treated like a missing one: the notice then shows the
        // name of the form that was copied.
        doneText: (copy) => `${Form} "${copy?.nome || row.nome}" ${agree('duplicada', form)} com sucesso.`,
      }),
  };
}
