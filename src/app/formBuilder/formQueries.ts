/** Forms and their categories as a whole: short lists, which the server sends in one piece. */
import { queryOptions, useQuery } from '@tanstack/react-query';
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

export const formCategoriesQuery = queryOptions({
  queryKey: cacheKeys.formCategories,
  queryFn: ({ signal }) => dataOf<CategoryRecord[]>(ApiClient.get('/formularios/categorias', { signal })),
});

export const useFormCategories = () => useQuery(formCategoriesQuery);

/** Inactive ones keep their forms, but get no new ones. */
export const offeredCategories = (categories: CategoryRecord[] = []) =>
  categories.filter(({ ativo }) => ativo);
