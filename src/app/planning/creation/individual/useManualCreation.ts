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
import { momentOf, scheduleErrors } from '../schedule';
import { departure, emptyCreation, type ManualCreation } from './arrival';
import { useExecutorChoices, useFormChoices, useRenewedCopies } from './choices';
import { useArrival, useCreatedTarget } from './useArrival';
import { useCreation } from './useCreation';

/** One execution being planned: what was chosen, what there is to choose from, and its creation. */
export function useManualCreation(words: PortalWords) {
  const arrival = useArrival();
  const { returnPath } = arrival;
  const navigate = useNavigate();
  const [isConfirming, setIsConfirming] = useState(false);
  const [isChoosingTarget, setIsChoosingTarget] = useState(false);

  const record = useRecordForm(arrival.creation, () => findMissing());
  const { values, errors, change } = record;
  const { target } = values;
  useRenewedCopies();
  const forms = useFormChoices();
  const executors = useExecutorChoices(target, values.formId);
  // whoever is no longer offered is no longer chosen
  const form = forms.data?.find(({ formulario_id }) => formulario_id === values.formId);
  const executor = executors.data?.find(({ id }) => id === values.executorId);

  const chosen = form && target && executor ? { form, target, executor } : null;
  const { isCreating, isCreated, create } = useCreation(chosen, values, words);

  /** In the order in which the page asks for them; empty where nothing is wrong. */
  function findMissing(): Partial<Record<keyof ManualCreation, string>> {
    return {
      formId: form ? '' : `Selecione ${phrase('a', words.form)}.`,
      ...scheduleErrors(values),
      target: target ? '' : `Selecione ${phrase('a', words.target)}.`,
      executorId: executor ? '' : 'Selecione o executor.',
    };
  }

  const isReadingTarget = useCreatedTarget(
    arrival,
    (created) => {
      if (!target) change({ target: created, executorId: '' });
    },
    () => {
      const registered = `${phrase('a', words.target)} ${inflect('criada', words.target)}`;
      showErrorNotice(`Não foi possível carregar ${registered}. Selecione manualmente.`);
    },
  );

  const dirty = useHasContent(values) && !isCreating;
  const exit = useProtectedExit({ enabled: dirty });
  const finish = useEffectEvent(() => navigate(returnPath, { replace: true }));
  // whoever has gone on to choose another target meanwhile isn't interrupted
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
    /** Leads to what is missing, or to the last look. */
    submit,
    review: () => setIsConfirming(false),
    create() {
      // the time may have passed while somebody looked
      const { scheduledDate, scheduledTime } = scheduleErrors(values);
      const error = scheduledDate || scheduledTime;
      if (error) showErrorNotice(error);
      else if (chosen) {
        change({ sentMoment: momentOf(values) });
        create();
      }
    },
    leave: () => exit.requestExit(() => navigate(returnPath)),
    exitDialog: exit.dialog,
    /** The choices stay in the history, where every way back finds them. */
    async registerTarget() {
      // a second press may come before the next page has
      if (window.location.pathname !== CREATION_PAGE) return;
      const state = departure(values, returnPath);
      registeredTarget.id = '';
      await navigate(CREATION_PAGE, { replace: true, state });
      navigate('/alvos', { state });
    },
  };
}

/** What each step of the page is drawn from. */
export interface StepProps {
  creation: ReturnType<typeof useManualCreation>;
  words: PortalWords;
}

/** Measured against an empty page: what came back from the registration of a target would be lost, too. */
function useHasContent(values: ManualCreation): boolean {
  const [empty] = useState(() => emptyCreation(todayInSaoPaulo()));
  const contentOf = ({ target, formId, executorId, scheduledDate, scheduledTime }: ManualCreation) => [
    formId,
    target?.id,
    executorId,
    scheduledDate,
    scheduledTime,
  ];
  return isFormDirty(contentOf(empty), contentOf(values));
}
