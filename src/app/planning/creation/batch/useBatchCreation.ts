import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useReducer, useState } from 'react';
import { useNavigate } from 'react-router';
import { errorText } from '../../../../client/errors';
import { todayInSaoPaulo } from '../../../../text/time/dates';
import { invalidateExecutionLists } from '../../../core/executions/executionQueries';
import { useProtectedExit } from '../../../core/exit/useProtectedExit';
import { firstInvalidField } from '../../../core/widgets/forms/focusFormField';
import { isFormDirty } from '../../../core/widgets/forms/formState';
import { useFormSubmit } from '../../../core/widgets/forms/useFormSubmit';
import { showErrorNotice, showSuccessNotice, showWarningNotice } from '../../../core/widgets/notices/notice';
import { useBusyAction } from '../../../core/widgets/useBusyAction';
import { formIdOf } from '../individual/choices';
import { scheduleErrors } from '../schedule';
import { type BatchRequest, useBatchExecutors, useBatchForms, useBatchPreview } from './batchExchange';
import { batchRequest, changeBatch, emptyBatch, targetCount } from './batchPlan';
import type { BatchWords } from './batchWords';
import { missingChoices } from './missingChoices';
import { useBatchSending } from './useBatchSending';

const LIST = '/execucoes';

/** A batch being planned: what was chosen, what the server says to it, and its creation. */
export function useBatchCreation(words: BatchWords) {
  const navigate = useNavigate();
  const [start] = useState(() => emptyBatch(todayInSaoPaulo()));
  const [batch, change] = useReducer(changeBatch, start);
  const { plan, errors, result } = batch;
  const forms = useBatchForms();
  const executors = useBatchExecutors(plan.executorMode && plan.formId);
  const offered = {
    forms: new Set(forms.data?.map(formIdOf)),
    executors: new Set(executors.data?.map(({ id }) => id)),
  };

  const missing = missingChoices(plan, offered, words);
  const request = Object.values(missing).some(Boolean) ? null : batchRequest(plan);
  const preview = useBatchPreview(request);
  const { total_validos, total_falhas = 0 } = preview.data ?? {};
  const isValid = !preview.isFetching && total_validos === targetCount(plan) && total_falhas === 0;
  const refused = (result ?? preview.data)?.falhas ?? [];
  const canCreate = request !== null && !preview.isError && isValid && !result;

  const [isConfirming, setIsConfirming] = useState(false);
  const { isCreating, isCreated, create } = useCreation(words, (partial) => {
    setIsConfirming(false);
    change({ type: 'partlyCreated', result: partial });
  });

  // everything else needs a form
  const contentOf = ({ formId, scheduledDate, scheduledTime }: typeof plan) => [
    formId,
    scheduledDate,
    scheduledTime,
  ];
  const dirty = isFormDirty(contentOf(start.plan), contentOf(plan)) && !isCreating && !isCreated && !result;
  const exit = useProtectedExit({ enabled: dirty });
  const finish = useEffectEvent(() => navigate(LIST, { replace: true }));
  useEffect(() => {
    // whoever has gone elsewhere meanwhile stays there
    if (isCreated) finish();
  }, [isCreated]);

  const { submit } = useFormSubmit({
    validate() {
      change({ type: 'foundIncomplete', errors: missing });
      const first = firstInvalidField(Object.keys(missing), missing);
      if (first) showErrorNotice('Preencha os campos obrigatórios antes de criar os registros.');
      return first;
    },
    onSave() {
      if (canCreate) setIsConfirming(true);
      else if (preview.isError) showErrorNotice(errorText(preview.error));
      else showErrorNotice(`Aguarde e revise a validação ${words.ofTheChosenTargets}.`);
    },
  });

  return {
    plan,
    errors,
    missing,
    result,
    change,
    forms,
    executors,
    offered,
    executor: executors.data?.find(({ id }) => id === plan.executorId),
    preview,
    /** By target. */
    failures: new Map(refused.map((failure) => [failure.alvo_id.toLowerCase(), failure])),
    isValid,
    canCreate,
    isCreating,
    isConfirming,
    /** Leads to what is missing, or to the last look. */
    submit,
    review: () => setIsConfirming(false),
    create() {
      // the time may have passed while somebody looked
      const { scheduledDate, scheduledTime } = scheduleErrors(plan);
      const error = scheduledDate || scheduledTime;
      if (error) showErrorNotice(error);
      else if (request) create(request);
    },
    leave: () => exit.requestExit(() => navigate(LIST)),
    exitDialog: exit.dialog,
  };
}

/** What each step of the page is drawn from. */
export interface StepProps {
  creation: ReturnType<typeof useBatchCreation>;
  words: BatchWords;
}

type Result = Awaited<ReturnType<ReturnType<typeof useBatchSending>>>;

/** Creates what was confirmed, and says what became of it. A failure can be tried again as often as people like. */
function useCreation(words: BatchWords, onPartlyCreated: (result: Result) => void) {
  const queryClient = useQueryClient();
  const send = useBatchSending();
  const { busy, run } = useBusyAction();
  const [isCreated, setIsCreated] = useState(false);

  async function create(request: BatchRequest) {
    const result = await send(request);
    invalidateExecutionLists(queryClient);
    const { total_criados, total_falhas = 0 } = result;
    if (total_falhas > 0) {
      showWarningNotice(`${words.created(total_criados)}; ${words.failures(total_falhas)}.`);
      onPartlyCreated(result);
    } else {
      showSuccessNotice(`${words.created(total_criados)} com sucesso.`);
      setIsCreated(true);
    }
  }

  return { isCreating: busy, isCreated, create: (request: BatchRequest) => run(() => create(request)) };
}
