/** What can be changed of an execution that is already planned, and what keeps a change from being saved. */
import type { ExecutionSummary } from '../../../../form/executionRecords';
import { articleOf, contractionNoOf, demonstrativeOf } from '../../../../text/words/articles';
import { grammaticalGender } from '../../../../text/words/grammaticalGender';
import type { PlanningWords } from '../../planningWords';

export interface ExecutionChoice {
  formulario_id: string;
  alvo_id: string;
  usuario_id: string;
}

export function choiceOf({ formulario_id, alvo_id, usuario_id }: ExecutionSummary): ExecutionChoice {
  return { formulario_id, alvo_id, usuario_id };
}

/** Once the work has begun, its form and its target stand. */
export function changedChoice(row: ExecutionSummary, choice: ExecutionChoice): Partial<ExecutionChoice> {
  const base = choiceOf(row);
  const changeable: (keyof ExecutionChoice)[] =
    row.status === 'PENDENTE' ? ['usuario_id', 'formulario_id', 'alvo_id'] : ['usuario_id'];
  return Object.fromEntries(
    changeable.filter((name) => choice[name] !== base[name]).map((name) => [name, choice[name]]),
  );
}

/** Whether the server offers a choice together with the others; `unasked` while one of these is missing. */
export type Offer = 'unasked' | 'loading' | 'failed' | 'offered' | 'missing';

export interface Offers {
  form: Offer;
  executor: Offer;
}

const NOT_FOUND_OUT: Partial<Record<Offer, { form: string; executor: string }>> = {
  loading: {
    form: 'Aguarde o recálculo das opções compatíveis.',
    executor: 'Aguarde o recálculo dos executores compatíveis.',
  },
  failed: {
    form: 'Não foi possível recalcular os formulários compatíveis. Tente novamente.',
    executor: 'Não foi possível recalcular os executores compatíveis. Tente novamente.',
  },
};

/** The form is asked about only when it, or its target, is another one than before. */
export function isFormRecalculated(row: ExecutionSummary, choice: ExecutionChoice): boolean {
  const changed = changedChoice(row, choice);
  return changed.formulario_id !== undefined || changed.alvo_id !== undefined;
}

/** People must first find a form that fits, as the executors depend on it. */
export function canChooseExecutor(row: ExecutionSummary, choice: ExecutionChoice, { form }: Offers): boolean {
  return !isFormRecalculated(row, choice) || form !== 'missing';
}

/** What no longer fits together, told as soon as it is known. */
export function misfits(
  row: ExecutionSummary,
  choice: ExecutionChoice,
  offers: Offers,
  words: PlanningWords,
) {
  const { form, target } = words;
  const chosen = grammaticalGender(target) === 'f' ? 'selecionada' : 'selecionado';
  const found: Partial<ExecutionChoice> = {};
  if (isFormRecalculated(row, choice) && offers.form === 'missing') {
    found.formulario_id = `${articleOf(form, true)} ${form} atual não está disponível para o executor selecionado. Escolha uma opção compatível.`;
  }
  if (canChooseExecutor(row, choice, offers) && choice.usuario_id && offers.executor === 'missing') {
    found.usuario_id = `O executor atual não pode receber ${demonstrativeOf(form)} ${form} ${contractionNoOf(target)} ${target} ${chosen}. Escolha um executor compatível.`;
  }
  return found;
}

export function editErrors(
  row: ExecutionSummary,
  choice: ExecutionChoice,
  offers: Offers,
  words: PlanningWords,
): Partial<ExecutionChoice> {
  const errors: Partial<ExecutionChoice> = {};
  const { form, Target } = words;
  if (!choice.formulario_id) errors.formulario_id = `Selecione ${articleOf(form)} ${form}.`;
  if (!choice.alvo_id) errors.alvo_id = `Selecione o registro de ${Target}.`;
  if (!choice.usuario_id) errors.usuario_id = 'Selecione o executor.';
  const formUnknown = isFormRecalculated(row, choice) && NOT_FOUND_OUT[offers.form]?.form;
  if (formUnknown) errors.formulario_id = formUnknown;
  const executorUnknown = NOT_FOUND_OUT[offers.executor]?.executor;
  if (executorUnknown) errors.usuario_id = executorUnknown;
  return { ...errors, ...misfits(row, choice, offers, words) };
}

export function editRules({ Executions, form, target }: PlanningWords): string {
  return `${Executions} pendentes permitem alterar ${form}, ${target} e executor. Em andamento permite alterar somente o executor. Pode haver trabalho em aparelhos sem conexão: alterar a atribuição invalida a preparação anterior e preserva esse trabalho para análise.`;
}
