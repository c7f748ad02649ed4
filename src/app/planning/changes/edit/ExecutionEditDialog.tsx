import { Alert, Button } from '@mui/material';
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useState } from 'react';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import type { ExecutionSummary } from '../../../../form/executionRecords';
import { ConfirmDialog } from '../../../core/widgets/dialogs/ConfirmDialog';
import { EditorDialog } from '../../../core/widgets/dialogs/EditorDialog';
import { useRecordForm } from '../../../core/widgets/forms/useRecordForm';
import { hideNotice, showErrorNotice } from '../../../core/widgets/notices/notice';
import { QueryFailure } from '../../../core/widgets/QueryFailure';
import { textOrDash } from '../../../targets/targetRecord';
import type { PlanningWords } from '../../planningWords';
import { changeExecutions } from '../changeExecutions';
import { ChoiceField } from './ChoiceField';
import {
  canChooseExecutor,
  changedChoice,
  choiceOf,
  type ExecutionChoice,
  editErrors,
  editRules,
  misfits,
} from './executionEdit';
import { useEditOffers } from './useEditOffers';

interface ExecutionEditDialogProps {
  row: ExecutionSummary;
  words: PlanningWords;
  mayDelete: boolean;
  onClose: () => void;
}

/** Gives an execution to somebody else and, before it has begun, another form or target. */
export function ExecutionEditDialog({ row, words, mayDelete, onClose }: ExecutionEditDialogProps) {
  const { Form, Target, target } = words;
  const cache = useQueryClient();
  const [isDeleting, setIsDeleting] = useState(false);
  const form = useRecordForm(choiceOf(row), (choice) => editErrors(row, choice, offers, words));
  const { values: choice, errors, change } = form;
  const { targets, forms, executors, offers } = useEditOffers(row, choice);
  const forgetErrors = useEffectEvent(() => {
    if (Object.keys(errors).length === 0) return;
    change(choice);
    hideNotice();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: nobody has to wait any longer for what has been found out
  useEffect(() => forgetErrors(), [offers.form, offers.executor]);
  const found: Partial<ExecutionChoice> = { ...misfits(row, choice, offers, words), ...errors };
  const isPending = row.status === 'PENDENTE';
  const path = apiPath`/execucoes/${row.id}`;

  const editor = form.editor(async () => {
    const changes = changedChoice(row, choice);
    if (Object.keys(changes).length > 0) {
      await changeExecutions(cache, [row.id], ApiClient.patch(path, changes));
    }
    onClose();
  });

  function validate() {
    const invalid = editor.validate();
    if (invalid) showErrorNotice('Preencha os campos obrigatórios do registro.');
    return invalid;
  }

  async function remove() {
    await changeExecutions(cache, [row.id], ApiClient.delete(path));
    onClose();
  }

  return (
    <>
      <EditorDialog
        {...editor}
        validate={validate}
        title="Editar registro"
        onClose={onClose}
        actions={
          mayDelete &&
          isPending && (
            <Button color="error" onClick={() => setIsDeleting(true)} sx={{ mr: 'auto' }}>
              Excluir
            </Button>
          )
        }
      >
        <Alert severity="info">{editRules(words)}</Alert>
        <ChoiceField
          name="formulario_id"
          label={Form}
          query={forms}
          value={choice.formulario_id}
          current={{ value: row.formulario_id, label: row.formulario_nome || `${Form} atual` }}
          disabled={!isPending}
          error={found.formulario_id}
          onChange={(formulario_id) => change({ formulario_id })}
        />
        <ChoiceField
          name="alvo_id"
          label={Target}
          query={targets}
          value={choice.alvo_id}
          current={{ value: row.alvo_id, label: row.local_nome || row.alvo_nome || `${Target} atual` }}
          disabled={!isPending || !targets.data}
          error={found.alvo_id}
          // what is wrong with the others may be over with it
          onChange={(alvo_id) => change({ ...choice, alvo_id })}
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
          disabled={executors.isLoading || !canChooseExecutor(row, choice, offers)}
          error={found.usuario_id}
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
            Registro: {textOrDash(row.formulario_nome)} · {textOrDash(row.local_nome || row.alvo_nome)}
          </>
        }
        cancelText="Voltar"
        confirmText="Confirmar exclusão"
        onCancel={() => setIsDeleting(false)}
        onConfirm={remove}
      />
    </>
  );
}
