/** Forms and their categories as a whole: short lists, which the server sends in one piece. */
import { useQuery } from '@tanstack/react-query';
import { dataOf } from '../../client/answers';
import { ApiClient } from '../../client/apiClient';
import type { CategoryRecord, FormListItem } from '../../form/authoring/records';
import { cacheKeys } from '../core/cacheKeys';

/** Active and inactive ones, as the next. */
export function useForms() {
  return useQuery({
    queryKey: cacheKeys.forms,
    queryFn: ({ signal }) => dataOf<FormListItem[]>(ApiClient.get('/formularios', { signal })),
  });
}

export function useFormCategories() {
  return useQuery({
    queryKey: cacheKeys.formCategories,
    queryFn: ({ signal }) => dataOf<CategoryRecord[]>(ApiClient.get('/formularios/categorias', { signal })),
  });
}
