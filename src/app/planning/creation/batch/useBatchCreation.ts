/*
 * Keeps the planned batch in one reducer and ties it to validation, submission and the guard
 * against leaving. Choices go in as actions through `change`, and each new plan yields the missing
 * choices, the request and the server's verdict. Sending takes two calls: `submit` points out what
 * is missing or opens the confirmation, and the returned `create` then sends the batch. Once the
 * submission reports success, the page moves to the list.
 */
import { useEffect, useEffectEvent, useReducer, useState } from 'react';
import { useNavigate } from 'react-router';
import { errorText } from '../../../../client/errors';
import { todayInSaoPaulo } from '../../../../text/time/dates';
import { inflect, phrase } from '../../../../text/words/agreement';
import { useProtectedExit } from '../../../core/exit/useProtectedExit';
import { isFormDirty } from '../../../core/saving/edits/edits';
import { useFormSubmit } from '../../../core/saving/useFormSubmit';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { firstInvalidField } from '../../../core/widgets/forms/focusFormField';
import { showErrorNotice } from '../../../core/widgets/notices/notice';
import { joinDateAndTime, validateSchedule } from '../schedule';
import { type BatchPlan, batchPlanReducer, createEmptyBatch } from './batchPlan';
import { useBatchSubmission } from './useBatchSubmission';
import { useBatchValidation } from './useBatchValidation';

const LIST_PATH = '/execucoes';

/** State of the page that creates a batch: the choices, their validation and the request. */
export function useBatchCreation(words: PortalWords) {
  const navigate = useNavigate();
  // Made only once, since the check for entered values compares the plan with it. It has to stay
  // as it was when the page opened, even if the day changes meanwhile.
  const [start] = useState(() => createEmptyBatch(todayInSaoPaulo()));
  const [batch, change] = useReducer(batchPlanReducer, start);
  const { plan, result } = batch;
  const check = useBatchValidation(batch, words);
  const { missing, request, preview } = check;
  // `isValid` rests on the preview and not on the result, so the second test is what keeps a batch
  // that already has an outcome from being confirmed again.
  const canCreate = check.isValid && !result;

  const [isConfirming, setIsConfirming] = useState(false);
  const [isChoosingTargets, setIsChoosingTargets] = useState(false);
  // The callback runs only for a batch created in part while the page is still shown. Complete
  // success shows up in `isCreated` instead.
  const { isCreating, isCreated, create } = useBatchSubmission(words, plan, request, (action) => {
    setIsConfirming(false);
    // closes the selection dialog, which would still contain targets whose execution was just created
    setIsChoosingTargets(false);
    change(action);
  });

  const hasContent = isFormDirty(listEnteredValues(start.plan), listEnteredValues(plan));
  // The plan keeps its values after a success, so the guard has to be switched off by `isCreated`,
  // or it would still be active for the redirect below.
  const exit = useProtectedExit({ enabled: hasContent && !isCreated, isSending: isCreating });
  // As an effect event, this needn't be a dependency, so the effect runs again only when
  // `isCreated` changes. Replacing the entry keeps the Back button from returning to the finished
  // form.
  const finish = useEffectEvent(() => navigate(LIST_PATH, { replace: true }));
  useEffect(() => {
    if (isCreated) finish();
  }, [isCreated]);

  const { submit } = useFormSubmit({
    validate() {
      change({ type: 'foundIncomplete', errors: missing });
      return firstInvalidField(Object.keys(missing), missing);
    },
    incompleteText: 'Preencha os campos obrigatórios antes de criar os registros.',
    onSave() {
      // Filled fields aren't enough: the server's check may still be running, have failed or have
      // refused targets. A failed check shows its own error, the other cases share the text below.
      if (canCreate) setIsConfirming(true);
      else if (preview.isError) showErrorNotice(errorText(preview.error));
      else {
        const chosen = `${phrase('das', words.targets)} ${inflect('selecionadas', words.targets)}`;
        showErrorNotice(`Aguarde e revise a validação ${chosen}.`);
      }
    },
  });

  return {
    ...batch,
    ...check,
    change,
    isChoosingTargets,
    setIsChoosingTargets,
    canCreate,
    isCreating,
    isConfirming,
    /** Focuses the first missing choice, or opens the confirmation. */
    submit,
    closeConfirmation: () => setIsConfirming(false),
    create() {
      // the chosen time may have passed while the confirmation was open
      const { scheduledDate, scheduledTime } = validateSchedule(plan);
      const error = scheduledDate || scheduledTime;
      if (error) showErrorNotice(error);
      else if (request) {
        change({ type: 'scheduled', schedule: { sentMoment: joinDateAndTime(plan) } });
        // The count fills in for a `total_criados` that the server leaves out: for 120 targets
        // with 5 failures, 115 are reported as created.
        create(check.count);
      }
    },
    leave: () => exit.requestExit(() => navigate(LIST_PATH)),
    exitDialog: exit.dialog,
  };
}

export interface StepProps {
  creation: ReturnType<typeof useBatchCreation>;
  words: PortalWords;
}

/** Values that leaving the page would lose. Targets and executors can only be chosen after the form. */
const listEnteredValues = ({ formId, scheduledDate, scheduledTime }: BatchPlan) => [
  formId,
  scheduledDate,
  scheduledTime,
];
