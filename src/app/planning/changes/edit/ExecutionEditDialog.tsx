/*
 * Edits one execution, or deletes it while it is pending. The planner's `choice` determines which
 * options are loaded; their statuses and the choice give the errors, which block saving and appear
 * at the fields. Saving and deleting both go through `send`, which refreshes the queries and then
 * closes the dialog. Only changed fields are sent.
 */
import { Alert, Button } from '@mui/material';
import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { deleteRecord } from '../../../../client/deleteRecord';
import type { ExecutionSummary } from '../../../../form/records/executionRecords';
import { textOrDash } from '../../../../text/cells';
import { isFormDirty } from '../../../core/saving/edits/edits';
import { UnconfirmedSaves } from '../../../core/saving/lostResponses/UnconfirmedSaves';
import { trackSentChange } from '../../../core/saving/sentChanges';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { ConfirmDialog } from '../../../core/widgets/dialogs/ConfirmDialog';
import { EditorDialog } from '../../../core/widgets/dialogs/EditorDialog';
import { firstInvalidField } from '../../../core/widgets/forms/focusFormField';
import { QueryFailure } from '../../../core/widgets/loading/QueryFailure';
import { hideOutdatedNotice } from '../../../core/widgets/notices/notice';
import { useIsMounted } from '../../../core/widgets/useIsMounted';
import { invalidateExecutionsAfterRequest } from '../invalidateExecutionsAfterRequest';
import { ChoiceField } from './ChoiceField';
import {
  canChooseExecutor,
  type ExecutionChoice,
  explainExecutionEditRules,
  findChangedFields,
  getEditableFields,
  validateExecutionEdit,
} from './executionEdit';
import { useTargetFormAndExecutorOptions } from './useTargetFormAndExecutorOptions';

interface ExecutionEditDialogProps {
  row: ExecutionSummary;
  words: PortalWords;
  /**
   * Not sufficient by itself: the delete button also requires the status `PENDENTE`.
   */
  mayDelete: boolean;
  onClose: () => void;
}

/** Changes the executor of an execution and, until it is started, its form and target. */
export function ExecutionEditDialog(props: ExecutionEditDialogProps) {
  const { row, words, mayDelete, onClose } = props;
  const { Form, Target, target } = words;
  const cache = useQueryClient();
  const [isDeleting, setIsDeleting] = useState(false);
  // Kept from the first render, so that a refreshed `row` doesn't alter what counts as dirty. The
  // order of its keys matters too: `validate` passes them to `firstInvalidField` as form, target,
  // executor, and changes to `choice` preserve that order.
  const [start] = useState(() => getEditableFields(row));
  const [choice, setChoice] = useState(start);
  // Created once and kept for as long as the dialog is mounted. `findChangedFields` consults the
  // same instance that `sendSaveRequest` is called on, so a new one on each render would forget
  // earlier attempts.
  const [saves] = useState(() => new UnconfirmedSaves<ExecutionChoice>());
  const isShown = useIsMounted();
  // Depends on `choice`, not only on `row`: another target or form can turn an option that was
  // offered into a missing one.
  const { targets, forms, executors, optionStatuses } = useTargetFormAndExecutorOptions(row, choice);
  // Derived on each render instead of being stored, so the errors always match the current choice
  // and option statuses.
  const errors = validateExecutionEdit(row, choice, optionStatuses, words);
  // Once the execution has started, the form and target fields are disabled and it can't be
  // deleted; only the executor remains editable.
  const isPending = row.status === 'PENDENTE';
  const path = apiPath`/execucoes/${row.id}`;
  // Tells screen and notices which record is meant, even if the form or the target has no name.
  const name = `${textOrDash(row.formulario_nome)} · ${textOrDash(row.alvo_nome)}`;

  // Merges into the latest state rather than the rendered one, so that two changes in quick
  // succession don't undo each other.
  function change(changed: Partial<ExecutionChoice>) {
    hideOutdatedNotice();
    setChoice((current) => ({ ...current, ...changed }));
  }

  // Takes a request that is already under way. If waiting for it fails, `onClose` isn't reached,
  // so the dialog stays open with the planner's choice and can be saved again.
  async function send(request: Promise<unknown>) {
    trackSentChange(row.id, request);
    await invalidateExecutionsAfterRequest(cache, [row.id], request);
    // the planner may have closed this dialog before the response, and opened another
    if (isShown()) onClose();
  }

  function save() {
    // For a pending row with `f1`, `a1` and `u1`, choosing the user `u2` gives `{ usuario_id: 'u2'
    // }` if no earlier save is unconfirmed. Fields left alone aren't sent, so they can't overwrite
    // a colleague's change.
    const changes = findChangedFields(row, choice, saves);
    // nothing was edited, so nothing is saved: only reloads the list, which may lack a colleague's change
    if (Object.keys(changes).length === 0) return send(Promise.resolve());
    // The request is passed as a function, so the PATCH starts only when `sendSaveRequest` calls
    // it.
    return saves.sendSaveRequest(changes, () => send(ApiClient.patch(path, changes)));
  }

  // The stored option of each field comes from `row`, so it can be shown before the options load
  // or if they lack it. The executor is locked while its options load, and also while a changed
  // form or target leaves the form unsuitable. Saving is held back as `checking` as long as the
  // status of either form or executor is `loading`.
  return (
    <>
      <EditorDialog
        title="Editar registro"
        dirty={isFormDirty(start, choice)}
        checking={Object.values(optionStatuses).includes('loading')}
        validate={() => firstInvalidField(Object.keys(choice), errors)}
        incompleteText="Preencha os campos obrigatórios do registro."
        onSave={save}
        onClose={onClose}
        actions={
          mayDelete &&
          isPending && (
            <Button color="error" onClick={() => setIsDeleting(true)}>
              Excluir
            </Button>
          )
        }
      >
        <span hidden data-subject>
          {name}
        </span>
        <Alert severity="info">{explainExecutionEditRules(words)}</Alert>
        <ChoiceField
          name="formulario_id"
          label={Form}
          query={forms}
          value={choice.formulario_id}
          current={{ value: row.formulario_id, label: row.formulario_nome || `${Form} atual` }}
          disabled={!isPending}
          error={errors.formulario_id}
          onChange={(formulario_id) => change({ formulario_id })}
        />
        <ChoiceField
          name="alvo_id"
          label={Target}
          query={targets}
          value={choice.alvo_id}
          current={{ value: row.alvo_id, label: row.alvo_nome || `${Target} atual` }}
          disabled={!isPending || !targets.data}
          loadingText={`Carregando ${words.targets} disponíveis...`}
          error={errors.alvo_id}
          onChange={(alvo_id) => change({ alvo_id })}
        />
        <QueryFailure
          query={targets}
          text={`Não foi possível carregar os registros de ${target}. O registro atual foi preservado.`}
        />
        <ChoiceField
          name="usuario_id"
          label="Executor"
          query={executors}
          value={choice.usuario_id}
          current={{ value: row.usuario_id, label: row.usuario_nome || 'Executor atual' }}
          disabled={executors.isLoading || !canChooseExecutor(row, choice, optionStatuses)}
          error={errors.usuario_id}
          onChange={(usuario_id) => change({ usuario_id })}
        />
        <QueryFailure query={forms} />
        <QueryFailure query={executors} />
      </EditorDialog>
      <ConfirmDialog
        open={isDeleting}
        title="Excluir registro pendente?"
        message={
          <>
            Esta ação removerá o registro pendente da lista. Use apenas quando o registro foi criado por
            engano.
            <br />
            Registro: <span data-subject>{name}</span>
          </>
        }
        cancelText="Voltar"
        confirmText="Confirmar exclusão"
        onCancel={() => setIsDeleting(false)}
        onConfirm={() => send(deleteRecord(path))}
      />
    </>
  );
}
