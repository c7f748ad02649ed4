/** Forms and their categories as a whole: short lists, which the server sends in one piece. */
import { queryOptions } from '@tanstack/react-query';
import { ApiClient } from '../../client/apiClient';
import { responseData } from '../../client/responses';
import { type CategoryRecord, category, formListItem } from '../../form/authoring/records';
import { list } from '../../text/data/schema';
import { cacheKeys } from '../core/cacheKeys';

/** Active and inactive ones, as the next. */
export const readForms = (signal?: AbortSignal) =>
  responseData(ApiClient.get('/formularios', { signal }), list(formListItem));

export const formsQuery = queryOptions({
  queryKey: cacheKeys.forms,
  queryFn: ({ signal }) => readForms(signal),
});

/** No two forms of a Portal have the same code. */
export async function findSameForm({ codigo, nome }: { codigo: string; nome: string }) {
  const forms = await readForms();
  return forms.find((form) => form.codigo === codigo.trim() && form.nome === nome.trim());
}

export const formCategoriesQuery = queryOptions({
  queryKey: cacheKeys.formCategories,
  queryFn: ({ signal }) => responseData(ApiClient.get('/formularios/categorias', { signal }), list(category)),
});

/** The categories that a form can be put into. Inactive ones keep the forms that they have. */
export const offeredCategories = (categories: CategoryRecord[] = []) =>
  categories.filter(({ ativo }) => ativo);
