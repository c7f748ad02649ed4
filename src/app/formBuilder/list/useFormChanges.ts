import { useState } from 'react';
import { dataOf } from '../../../client/answers';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import type { FormListItem, FormRecord, SavedForm } from '../../../form/authoring/records';
import { countText } from '../../../text/numbers';
import { agree, phrase } from '../../../text/words/agreement';
import { makeOnce } from '../../core/grid/records/makeOnce';
import { useRecordChanges } from '../../core/grid/records/useRecordChanges';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { showSuccessNotice } from '../../core/widgets/notices/notice';
import { findSameForm } from '../formQueries';
import type { NewForm } from './NewFormDialog';

async function postForm(values: NewForm): Promise<FormRecord> {
  return (await dataOf<{ form: FormRecord }>(ApiClient.post('/formularios', values))).form;
}

/** What can be done with forms as a whole. */
export function useFormChanges({ Form, form, execution, Executions, executions }: PortalWords) {
  const [create] = useState(() => makeOnce(postForm, findSameForm));
  const records = useRecordChanges<FormRecord, NewForm>({
    endpoint: '/formularios',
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
    const ativo = !row.ativo;
    return records.act([row], {
      send: () => dataOf<SavedForm>(ApiClient.put(apiPath`/formularios/${row.id}`, { ativo })),
      onDone({ pendingExecutions: { total } }) {
        if (!ativo && total > 0) askAboutPending(row, total);
        else showSuccessNotice(`${Form} ${agree(ativo ? 'ativada' : 'inativada', form)} com sucesso.`);
      },
    });
  }

  function askAboutPending(row: FormListItem, total: number) {
    const pending = countText(total, `${execution} pendente`, `${executions} pendentes`);
    records.act([row], {
      question: {
        title: `Cancelar ${executions} pendentes?`,
        subject: row.nome,
        message: `${total === 1 ? 'Existe' : 'Existem'} ${pending} ${phrase('desta', form)}. Deseja cancelar essas pendências?`,
        cancelText: 'Manter pendentes',
        confirmText: 'Cancelar pendentes',
        onDeclined: () =>
          showSuccessNotice(
            `${Form} ${agree('inativada', form)}. ${Executions} pendentes ${agree('mantidas', executions)}.`,
          ),
      },
      send: () =>
        dataOf<{ canceled: number; ignored: number }>(
          ApiClient.post(apiPath`/formularios/${row.id}/cancelar-pendentes`),
        ),
      doneText({ canceled, ignored }) {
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
        send: () => dataOf<FormRecord>(ApiClient.post(apiPath`/formularios/${row.id}/duplicar`)),
        doneText: ({ nome }) => `${Form} "${nome}" ${agree('duplicada', form)} com sucesso.`,
      }),
  };
}
