/*
 * Supplies the form list with its actions and words their questions and notices to suit the
 * portal's vocabulary. `useRecordActions` runs the requests, and this hook adds the endpoint, the
 * texts and two actions of its own, `toggleActive` and `duplicate`. Deactivating a form can lead
 * to a second, separate action that offers to cancel its pending executions. Much of the code
 * deals with lost responses, after which the server may have done the work although the client saw
 * a failure.
 */
import { isCancel } from 'axios';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { normaliseError } from '../../../client/errors';
import { mayRequestHaveSucceeded } from '../../../client/mayRequestHaveSucceeded';
import { optionalResponseData } from '../../../client/responses';
import {
  cancelledExecutions,
  createFormResponse,
  type FormListItem,
  type FormRecord,
  formRecord,
  saveFormResponse,
} from '../../../form/authoring/records';
import { countText } from '../../../text/numbers';
import { inflect, phrase } from '../../../text/words/agreement';
import { useRecordActions } from '../../core/saving/useRecordActions';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { showSuccessNotice, showWarningNotice } from '../../core/widgets/notices/notice';
import { useIsMounted } from '../../core/widgets/useIsMounted';
import { findFormByCodeAndName } from '../formQueries';
import type { NewForm } from './NewFormDialog';

/** If only the response was lost, tells the user to look for the copy before trying again. */
function rethrowFormCopyFailure(failure: unknown): never {
  // Cancelled requests and those that can't have succeeded pass unchanged, as no copy can be
  // waiting in the list.
  if (isCancel(failure) || !mayRequestHaveSucceeded(failure)) throw failure;
  const { isNetworkError, message } = normaliseError(failure);
  const what = isNetworkError ? 'A conexão caiu antes da resposta.' : message;
  // The original failure stays available as `cause`. As the function never returns, `catch` leaves
  // the type of the request's result unchanged.
  throw new Error(`${what} Confira na lista se a cópia já existe.`, { cause: failure });
}

/** Actions of the list of forms: create, copy, activate, deactivate and delete. */
export function useFormActions({ Form, form, execution, Executions, executions }: PortalWords) {
  const isShown = useIsMounted();
  const records = useRecordActions<FormRecord, NewForm>({
    endpoint: '/formularios',
    record: createFormResponse,
    findMade: findFormByCodeAndName,
    changes: 'form',
    refusals: {
      FORM_IN_USE: `${phrase('Esta', form)} já possui histórico e não pode ser ${inflect('excluída', form)}. Para impedir ${executions} adicionais, inative ${phrase('a', form)}.`,
    },
    removal: {
      title: `Excluir modelo de ${form}`,
      subject: ({ nome }) => nome,
      message: () => 'O modelo será inativado e deixará de aparecer para novas operações.',
      closesOnFailure: 'FORM_IN_USE',
    },
  });

  async function toggleActive(row: FormListItem) {
    const ativo = !row.ativo;
    // Turns false once `runAction` has settled. If `onDone` runs later than that, it sees false
    // and names the form in its notice.
    let isAwaited = true;
    const isDone = await records.runAction([row], {
      send: () =>
        optionalResponseData(ApiClient.put(apiPath`/formularios/${row.id}`, { ativo }), saveFormResponse),
      onDone(saved) {
        // A response without data counts as no pending executions, so no question follows.
        const total = saved?.pendingExecutions.total ?? 0;
        const text = `${Form} ${inflect(ativo ? 'ativada' : 'inativada', form)} com sucesso.`;
        // Asks only after a deactivation that left executions pending, and only while the list is
        // still on screen. Otherwise a question would open over a page that has nothing to do with
        // it.
        if (!ativo && total > 0 && isShown()) askToCancelPending(row, total);
        // names the form if the user no longer waits, as they may have activated another one meanwhile
        else showSuccessNotice(isAwaited && isShown() ? text : `${row.nome}: ${text}`);
      },
    });
    isAwaited = false;
    return isDone;
  }

  // The form is already inactive when this question appears. Declining it keeps the executions but
  // doesn't reactivate the form.
  function askToCancelPending(row: FormListItem, total: number) {
    const pending = countText(total, `${execution} pendente`, `${executions} pendentes`);
    /** Whether the server may have cancelled the executions although no response arrived. */
    let isResponseLost = false;

    async function cancelPendingExecutions() {
      try {
        const path = apiPath`/formularios/${row.id}/cancelar-pendentes`;
        return await optionalResponseData(ApiClient.post(path), cancelledExecutions);
      } catch (failure) {
        // `||=` keeps the flag set for the life of this question: if the first attempt loses its
        // response and the second is clearly refused, the outcome of the first is still unknown.
        // The failure is thrown again so that `runAction` can handle it.
        isResponseLost ||= mayRequestHaveSucceeded(failure);
        throw failure;
      }
    }

    records.runAction([row], {
      question: {
        title: `Cancelar ${executions} pendentes?`,
        subject: row.nome,
        message: `${total === 1 ? 'Existe' : 'Existem'} ${pending} ${phrase('desta', form)}. Deseja cancelar essas pendências?`,
        cancelText: 'Manter pendentes',
        confirmText: 'Cancelar pendentes',
        onDeclined() {
          const inactivated = `${Form} ${inflect('inativada', form)}.`;
          // After a lost response, nobody can promise that the executions were kept, so the user
          // is sent to the list to check.
          if (isResponseLost) {
            showWarningNotice(`${inactivated} Confira na lista se ainda há ${executions} pendentes.`);
          } else {
            showSuccessNotice(`${inactivated} ${Executions} pendentes ${inflect('mantidas', executions)}.`);
          }
        },
      },
      send: cancelPendingExecutions,
      doneText(cancelled) {
        const done = `${Executions} pendentes ${inflect('canceladas', executions)}`;
        // the response doesn't count executions that an earlier attempt has cancelled
        if (isResponseLost) return `${done}.`;
        // A response without data gives 0 for both counts. With 3 cancelled and 1 ignored, the
        // notice ends in "3 cancelada(s), 1 ignorada(s)."
        const { canceled = 0, ignored = 0 } = cancelled ?? {};
        const formatCount = (count: number, word: string) => `${count} ${inflect(word, execution)}(s)`;
        return `${done}: ${formatCount(canceled, 'cancelada')}, ${formatCount(ignored, 'ignorada')}.`;
      },
    });
  }

  return {
    ...records,
    toggleActive,
    duplicate: (row: FormListItem) =>
      records.runAction([row], {
        // The failure is reworded inside `send`, so `runAction` sees only the new message.
        send: () =>
          optionalResponseData(ApiClient.post(apiPath`/formularios/${row.id}/duplicar`), formRecord).catch(
            rethrowFormCopyFailure,
          ),
        // `||` also falls back to the name of the source form if the copy's name is empty.
        doneText: (copy) => `${Form} "${copy?.nome || row.nome}" ${inflect('duplicada', form)} com sucesso.`,
      }),
  };
}
