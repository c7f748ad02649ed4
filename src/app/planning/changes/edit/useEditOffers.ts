/*
 * Asks the server which targets, forms and executors an edited execution can be given, and rates
 * the chosen form and executor against the answers. The two lists cross over: forms are asked for
 * by target and executor, executors by target and form. Changing the form thus asks for executors
 * anew, changing the executor asks for forms anew, and a new target does both. The queries are
 * returned beside the ratings, so a caller has the options as well as the verdict.
 */
import { skipToken, type UseQueryResult, useQuery } from '@tanstack/react-query';
import { dataOf } from '../../../../client/answers';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import type { ExecutionSummary } from '../../../../form/records/executionRecords';
import type { CachedExecutor, CachedForm } from '../../../../offline/creation/creationRecords';
import { codeAndNameOrDash } from '../../../../text/cells';
import { cacheKeys } from '../../../core/cacheKeys';
import { useAuth } from '../../../core/session/authContext';
import type { FieldOption } from '../../../core/widgets/forms/described/formFields';
import { executorLabel } from '../../creation/choiceLabels';
import type { ExecutionChoice, Offer } from './executionEdit';

interface TargetName {
  id: string;
  nome: string;
  codigo_externo?: string;
}

type Options = UseQueryResult<FieldOption[]>;

/** What can be chosen now. Who fits depends on the other choices and on today's rights, so it is always asked anew. */
export function useEditOffers({ status }: ExecutionSummary, choice: ExecutionChoice) {
  const user = useAuth().session?.user;
  // Part of all three query keys, so that another user, or the same user with another empresa_id,
  // doesn't get options cached for the former one.
  const owner = [user?.id, user?.empresa_id];
  const { formulario_id, alvo_id, usuario_id } = choice;

  const targets = useQuery({
    queryKey: [...cacheKeys.planningChoices, 'edit-targets', ...owner],
    queryFn: async ({ signal }) => {
      const params = { ativo: true };
      const found = await dataOf<TargetName[]>(ApiClient.get('/alvos/lookup', { params, signal }));
      return found.map(({ id, nome, codigo_externo }) => ({
        value: id,
        label: codeAndNameOrDash(codigo_externo, nome),
      }));
    },
    enabled: status === 'PENDENTE',
    staleTime: 5 * 60_000,
  });
  // Without both a target and an executor, skipToken keeps the query from running, so a pair not
  // asked for before has no data and the form counts as 'unasked'.
  const forms = useQuery({
    queryKey: [...cacheKeys.planningChoices, 'edit-forms', ...owner, alvo_id, usuario_id],
    queryFn:
      alvo_id && usuario_id
        ? async ({ signal }) => {
            const params = { alvo_id, executor_id: usuario_id };
            const path = '/execucoes/edicao/formularios-disponiveis';
            const found = await dataOf<CachedForm[]>(ApiClient.get(path, { params, signal }));
            return found.map((form) => ({ value: form.formulario_id ?? form.id ?? '', label: form.nome }));
          }
        : skipToken,
    staleTime: 0,
  });
  const executors = useQuery({
    queryKey: [...cacheKeys.planningChoices, 'edit-executors', ...owner, alvo_id, formulario_id],
    queryFn:
      alvo_id && formulario_id
        ? async ({ signal }) => {
            const path = apiPath`/execucoes/alvos/${alvo_id}/executores-disponiveis`;
            const request = ApiClient.get<{ data: { items: CachedExecutor[] } }>(path, {
              params: { formulario_id },
              signal,
            });
            const { items } = await dataOf(request);
            return items.map((person) => ({ value: person.id, label: executorLabel(person) || '—' }));
          }
        : skipToken,
    staleTime: 0,
  });

  return {
    targets,
    forms,
    executors,
    offers: { form: offerOf(forms, formulario_id), executor: offerOf(executors, usuario_id) },
  };
}

function offerOf({ isFetching, isError, data }: Options, chosen: string): Offer {
  // Comes first because a refetch keeps the former data: the choice would otherwise be judged by a
  // list that is about to be replaced. A failed refetch keeps it too, hence the error check before
  // the data check.
  if (isFetching) return 'loading';
  if (isError) return 'failed';
  if (!data) return 'unasked';
  // With the options 'f1' and 'f2', a chosen 'f2' is 'offered' and 'f3' is 'missing'. An empty
  // list makes any choice 'missing'.
  return data.some(({ value }) => value === chosen) ? 'offered' : 'missing';
}
