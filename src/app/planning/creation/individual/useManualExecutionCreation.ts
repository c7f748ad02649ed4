import { useEffect, useEffectEvent, useState } from 'react';
import { useNavigate } from 'react-router';
import { todayInSaoPaulo } from '../../../../text/time/dates';
import { inflect, phrase } from '../../../../text/words/agreement';
import { useProtectedExit } from '../../../core/exit/useProtectedExit';
import { isFormDirty } from '../../../core/saving/edits/edits';
import { useRecordForm } from '../../../core/saving/edits/useRecordForm';
import { useFormSubmit } from '../../../core/saving/useFormSubmit';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { showErrorNotice } from '../../../core/widgets/notices/notice';
import { CREATION_PAGE, registeredTarget } from '../../../targets/list/targetCreationRequest';
import { joinDateAndTime, validateSchedule } from '../schedule';
import {
  useExecutorsForNewExecution,
  useFormsForNewExecution,
  useRefreshOfflineFormsAndExecutors,
} from './creationOptions';
import {
  buildTargetRegistrationRouteState,
  createEmptyExecutionFields,
  type ManualCreation,
} from './initialCreation';
import { useExecutionCreation } from './useExecutionCreation';
import { useInitialExecutionFields, useLoadNewlyRegisteredTarget } from './useInitialExecutionFields';

/** State of the page that creates one execution: the choices, their options and the request. */
export function useManualExecutionCreation(words: PortalWords) {
  const initial = useInitialExecutionFields();
  const { returnPath } = initial;
  const navigate = useNavigate();
  const [isConfirming, setIsConfirming] = useState(false);
  const [isChoosingTarget, setIsChoosingTarget] = useState(false);

  const record = useRecordForm(initial.creation, () => findMissingFields());
  const { values, errors, change } = record;
  const { target } = values;
  useRefreshOfflineFormsAndExecutors();
  const forms = useFormsForNewExecution();
  const executors = useExecutorsForNewExecution(target, values.formId);
  // undefined if the chosen form or executor is no longer offered
  const form = forms.data?.find(({ formulario_id }) => formulario_id === values.formId);
  const executor = executors.data?.find(({ id }) => id === values.executorId);

  const chosen = form && target && executor ? { form, target, executor } : null;
  const { isCreating, isCreated, create } = useExecutionCreation(chosen, values, words);

  /** Returns an error for each incomplete field, in the order of the page. An empty text means no error. */
  function findMissingFields(): Partial<Record<keyof ManualCreation, string>> {
    return {
      formId: form ? '' : `Selecione ${phrase('a', words.form)}.`,
      ...validateSchedule(values),
      target: target ? '' : `Selecione ${phrase('a', words.target)}.`,
      executorId: executor ? '' : 'Selecione o executor.',
    };
  }

  const isReadingTarget = useLoadNewlyRegisteredTarget(
    initial,
    (created) => {
      if (!target) change({ target: created, executorId: '' });
    },
    () => {
      const registered = `${phrase('a', words.target)} ${inflect('criada', words.target)}`;
      showErrorNotice(`Não foi possível carregar ${registered}. Selecione manualmente.`);
    },
  );

  const dirty = useHasEnteredValues(values) && !isCreating;
  const exit = useProtectedExit({ enabled: dirty });
  const finish = useEffectEvent(() => navigate(returnPath, { replace: true }));
  // stays on the page if the user is already choosing a target for the next execution
  const isOver = isCreated && !isChoosingTarget;
  useEffect(() => {
    if (isOver) finish();
  }, [isOver]);

  const { submit } = useFormSubmit({
    ...record.editor(() => setIsConfirming(true)),
    incompleteText: 'Preencha os campos obrigatórios antes de criar o registro.',
  });

  return {
    values,
    errors,
    change,
    forms,
    form,
    executors,
    executor,
    isReadingTarget,
    isChoosingTarget,
    setIsChoosingTarget,
    canCreate: chosen !== null,
    isCreating,
    isConfirming,
    /** Focuses the first missing choice, or opens the confirmation. */
    submit,
    closeConfirmation: () => setIsConfirming(false),
    create() {
      // the chosen time may have passed while the confirmation was open
      const { scheduledDate, scheduledTime } = validateSchedule(values);
      const error = scheduledDate || scheduledTime;
      if (error) showErrorNotice(error);
      else if (chosen) {
        change({ sentMoment: joinDateAndTime(values) });
        create();
      }
    },
    leave: () => exit.requestExit(() => navigate(returnPath)),
    exitDialog: exit.dialog,
    /** Opens the targets page. The choices stay in the browser history, so that going back restores them. */
    async registerTarget() {
      // ignores a second click before the next page has opened
      if (window.location.pathname !== CREATION_PAGE) return;
      const state = buildTargetRegistrationRouteState(values, returnPath);
      registeredTarget.id = '';
      await navigate(CREATION_PAGE, { replace: true, state });
      navigate('/alvos', { state });
    },
  };
}

export interface StepProps {
  creation: ReturnType<typeof useManualExecutionCreation>;
  words: PortalWords;
}

/** Whether leaving the page would lose choices, including those restored after the user has registered a target. */
function useHasEnteredValues(values: ManualCreation): boolean {
  const [empty] = useState(() => createEmptyExecutionFields(todayInSaoPaulo()));
  const listEnteredValues = ({
    target,
    formId,
    executorId,
    scheduledDate,
    scheduledTime,
  }: ManualCreation) => [formId, target?.id, executorId, scheduledDate, scheduledTime];
  return isFormDirty(listEnteredValues(empty), listEnteredValues(values));
}
