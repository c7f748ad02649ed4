/*
 * Fetches the options for editing an execution and derives a status for the chosen form and
 * executor. Each answer is read by responseData with a schema, then turned into options. The form
 * list depends on the target and the executor, the executor list on the target and the form, so
 * each choice is part of the other list's key and request. Because former options stay on as
 * placeholders when a key changes, getOptionStatus has to tell them from a real answer.
 */
import { keepPreviousData, skipToken, type UseQueryResult, useQuery } from '@tanstack/react-query';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { responseData } from '../../../../client/responses';
import { type ExecutionSummary, executionSummary } from '../../../../form/records/executionRecords';
import { executorChoices, formChoice, targetName } from '../../../../form/records/planningRecords';
import { codeAndNameOrDash } from '../../../../text/cells';
import { list } from '../../../../text/data/schema';
import { cacheKeys } from '../../../core/cacheKeys';
import { useAuth } from '../../../core/session/authContext';
import type { FieldOption } from '../../../core/widgets/forms/described/formFields';
import { toExecutorOption, toFormOption } from '../../creation/choiceLabels';
import type { ExecutionChoice, OptionStatus } from './executionEdit';

/** Loads the execution from the server, as the row in the list may be outdated. */
export const loadExecutionSummary = ({ id }: ExecutionSummary) =>
  responseData(ApiClient.get(apiPath`/execucoes/${id}`), executionSummary);

type Options = UseQueryResult<FieldOption[]>;

/**
 * Loads the options of the edit dialog. Forms and executors depend on the other choices and on current permissions, so
 * they are always reloaded. Meanwhile the former options can be chosen: users type on without waiting.
 */
export function useTargetFormAndExecutorOptions({ status }: ExecutionSummary, choice: ExecutionChoice) {
  const user = useAuth().session?.user;
  // Keeps cached options apart by user and empresa_id: after a switch of either, the former keys
  // no longer match.
  const owner = [user?.id, user?.empresa_id];
  const { formulario_id, alvo_id, usuario_id } = choice;

  // Requested only while the execution is 'PENDENTE'. The answer counts as fresh for five minutes,
  // as it depends on none of the choices made in the dialog.
  const targets = useQuery({
    queryKey: [...cacheKeys.planningChoices, 'edit-targets', ...owner],
    queryFn: async ({ signal }) => {
      const params = { ativo: true };
      const found = await responseData(ApiClient.get('/alvos/lookup', { params, signal }), list(targetName));
      return found.map(({ id, nome, codigo_externo }) => ({
        value: id,
        label: codeAndNameOrDash(codigo_externo, nome),
      }));
    },
    enabled: status === 'PENDENTE',
    staleTime: 5 * 60_000,
  });
  // Clearing the target or the executor changes the key and puts skipToken in place of the
  // request. The former forms can then remain as placeholder data although nothing is being
  // fetched.
  const forms = useQuery({
    queryKey: [...cacheKeys.planningChoices, 'edit-forms', ...owner, alvo_id, usuario_id],
    queryFn:
      alvo_id && usuario_id
        ? async ({ signal }) => {
            const params = { alvo_id, executor_id: usuario_id };
            const path = '/execucoes/edicao/formularios-disponiveis';
            const found = await responseData(ApiClient.get(path, { params, signal }), list(formChoice));
            return found.map(toFormOption);
          }
        : skipToken,
    placeholderData: keepPreviousData,
    staleTime: 0,
  });
  const executors = useQuery({
    queryKey: [...cacheKeys.planningChoices, 'edit-executors', ...owner, alvo_id, formulario_id],
    queryFn:
      alvo_id && formulario_id
        ? async ({ signal }) => {
            const path = apiPath`/execucoes/alvos/${alvo_id}/executores-disponiveis`;
            const params = { formulario_id };
            const { items } = await responseData(ApiClient.get(path, { params, signal }), executorChoices);
            return items.map(toExecutorOption);
          }
        : skipToken,
    placeholderData: keepPreviousData,
    staleTime: 0,
  });

  return {
    targets,
    forms,
    executors,
    optionStatuses: {
      form: getOptionStatus(forms, formulario_id),
      executor: getOptionStatus(executors, usuario_id),
    },
  };
}

function getOptionStatus(
  { isFetching, isError, isPlaceholderData, data }: Options,
  chosen: string,
): OptionStatus {
  // Covers refetches as well as first loads, so a choice isn't rated by a list that is about to be
  // replaced.
  if (isFetching) return 'loading';
  if (isError) return 'failed';
  // Placeholder data belongs to the former key. After a target is cleared, its options are still
  // there with no request running, so without this check the choice would be rated 'offered' or
  // 'missing' by a list that no longer applies.
  if (!data || isPlaceholderData) return 'unasked';
  return data.some(({ value }) => value === chosen) ? 'offered' : 'missing';
}
