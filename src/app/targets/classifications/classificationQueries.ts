import { useQuery } from '@tanstack/react-query';
import { ApiClient } from '../../../client/apiClient';
import { type ClassificationRecord, classification } from '../../../client/records/target';
import { responseData } from '../../../client/responses';
import { list } from '../../../text/data/schema';
import { useAuth } from '../../core/session/authContext';
import { validHexColor } from '../../core/widgets/chips/classifications';
import { targetQueryKeys } from '../targetQueries';

export type ClassificationValues = Pick<ClassificationRecord, 'nome' | 'cor' | 'ativo'>;

/** Returns the form's values. For null, returns those of a new classification. */
export const classificationFormValues = (record: ClassificationRecord | null): ClassificationValues => ({
  nome: record?.nome ?? '',
  cor: validHexColor(record?.cor ?? ''),
  ativo: record?.ativo ?? true,
});

/**
 * Loads active and inactive classifications. The key differs from that of target pages, which cache only active ones.
 */
export function useAllClassifications() {
  const { classifications } = targetQueryKeys(useAuth().session?.user);
  return useQuery({
    queryKey: [...classifications, 'todas'],
    queryFn: ({ signal }) =>
      responseData(ApiClient.get('/alvos/classificacoes', { signal }), list(classification)),
  });
}
