import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { dataOf } from '../../../client/answers';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import type { ClassificationRecord } from '../../../client/records/target';
import { refreshAfterChange } from '../../core/grid/refreshAfterChange';
import { useAuth } from '../../core/session/authContext';
import { targetQueryKeys } from '../targetQueries';

export type ClassificationValues = Pick<ClassificationRecord, 'nome' | 'cor' | 'ativo'>;

/** Active and inactive ones. The target screens keep their list of active ones beside it, under the same key. */
export function useAllClassifications() {
  const { classifications } = targetQueryKeys(useAuth().session?.user);
  return useQuery({
    queryKey: [...classifications, 'todas'],
    queryFn: ({ signal }) =>
      dataOf<ClassificationRecord[]>(ApiClient.get('/alvos/classificacoes', { signal })),
  });
}

export function useClassificationChanges() {
  const keys = targetQueryKeys(useAuth().session?.user);
  const queryClient = useQueryClient();

  /** Targets and their filters show the names and colours of classifications. */
  const refresh = () =>
    Promise.all(Object.values(keys).map((queryKey) => queryClient.invalidateQueries({ queryKey })));

  const save = useMutation({
    mutationFn: ({ id, values }: { id?: string; values: ClassificationValues }) =>
      id
        ? ApiClient.put(apiPath`/alvos/classificacoes/${id}`, values)
        : ApiClient.post('/alvos/classificacoes', values),
    ...refreshAfterChange(refresh),
  });
  const inactivate = useMutation({
    mutationFn: (id: string) => ApiClient.delete(apiPath`/alvos/classificacoes/${id}`),
    ...refreshAfterChange(refresh),
  });
  return { save: save.mutateAsync, inactivate: inactivate.mutateAsync };
}
