/** Which fields of a planned execution can be changed, and the errors that prevent saving. */
import type { ExecutionSummary } from '../../../../form/records/executionRecords';
import { inflect, phrase } from '../../../../text/words/agreement';
import { UnconfirmedSaves } from '../../../core/saving/lostResponses/UnconfirmedSaves';
import type { PortalWords } from '../../../core/vocabulary/portalWords';

export interface ExecutionChoice {
  formulario_id: string;
  alvo_id: string;
  usuario_id: string;
}

export function getEditableFields({ formulario_id, alvo_id, usuario_id }: ExecutionSummary): ExecutionChoice {
  return { formulario_id, alvo_id, usuario_id };
}

/** Returns the fields to save. Form and target can't change after the start of the execution. */
export function findChangedFields(
  row: ExecutionSummary,
  choice: ExecutionChoice,
  saves = new UnconfirmedSaves<ExecutionChoice>(),
): Partial<ExecutionChoice> {
  const isPending = row.status === 'PENDENTE';
  return saves.findUnsavedEdits(
    getEditableFields(row),
    isPending ? choice : { usuario_id: choice.usuario_id },
  );
}

/** Whether the server offers the chosen option. `unasked`: another field must be filled first. */
export type OptionStatus = 'unasked' | 'loading' | 'failed' | 'offered' | 'missing';

export interface OptionStatuses {
  form: OptionStatus;
  executor: OptionStatus;
}

/** After such a change, the server must confirm that the form fits the target. */
export function isFormOrTargetChanged(row: ExecutionSummary, choice: ExecutionChoice): boolean {
  const changed = findChangedFields(row, choice);
  return changed.formulario_id !== undefined || changed.alvo_id !== undefined;
}

/** If the form doesn't fit the target, another one must be chosen first, as the executors depend on it. */
export function canChooseExecutor(
  row: ExecutionSummary,
  choice: ExecutionChoice,
  { form }: OptionStatuses,
): boolean {
  return !isFormOrTargetChanged(row, choice) || form !== 'missing';
}

/** Returns an error for each field that prevents saving. */
export function validateExecutionEdit(
  row: ExecutionSummary,
  choice: ExecutionChoice,
  optionStatuses: OptionStatuses,
  words: PortalWords,
): Partial<ExecutionChoice> {
  const { form, target, Target } = words;
  const errors: Partial<ExecutionChoice> = {};
  if (isFormOrTargetChanged(row, choice)) {
    if (optionStatuses.form === 'failed') {
      errors.formulario_id = 'Não foi possível recalcular os formulários compatíveis. Tente novamente.';
    }
    if (optionStatuses.form === 'missing') {
      errors.formulario_id = `${phrase('A', form)} atual não está disponível para o executor selecionado. Escolha uma opção compatível.`;
    }
  }
  if (optionStatuses.executor === 'failed') {
    errors.usuario_id = 'Não foi possível recalcular os executores compatíveis. Tente novamente.';
  }
  if (optionStatuses.executor === 'missing' && canChooseExecutor(row, choice, optionStatuses)) {
    const chosen = `${phrase('na', target)} ${inflect('selecionada', target)}`;
    errors.usuario_id = `O executor atual não pode receber ${phrase('esta', form)} ${chosen}. Escolha um executor compatível.`;
  }
  if (!choice.formulario_id) errors.formulario_id = `Selecione ${phrase('a', form)}.`;
  if (!choice.alvo_id) errors.alvo_id = `Selecione o registro de ${Target}.`;
  if (!choice.usuario_id) errors.usuario_id = 'Selecione o executor.';
  return errors;
}

export function explainExecutionEditRules({ Executions, form, target }: PortalWords): string {
  return `${Executions} pendentes permitem alterar ${form}, ${target} e executor. Em andamento permite alterar somente o executor. Pode haver trabalho em aparelhos sem conexão: alterar a atribuição invalida a preparação anterior e preserva esse trabalho para análise.`;
}
