/** Loads all forms and categories of the Portal: both lists are short, so they have no pages. */
import { queryOptions } from '@tanstack/react-query';
import { ApiClient } from '../../client/apiClient';
import { responseData } from '../../client/responses';
import { type CategoryRecord, category, formListItem } from '../../form/authoring/records';
import { list } from '../../text/data/schema';
import { cacheKeys } from '../core/cacheKeys';

/** Includes inactive forms. */
export const loadForms = (signal?: AbortSignal) =>
  responseData(ApiClient.get('/formularios', { signal }), list(formListItem));

export const formsQuery = queryOptions({
  queryKey: cacheKeys.forms,
  queryFn: ({ signal }) => loadForms(signal),
});

/** Finds the form that a save without a response may have created. Codes are unique in a Portal. */
export async function findFormByCodeAndName({ codigo, nome }: { codigo: string; nome: string }) {
  const forms = await loadForms();
  return forms.find((form) => form.codigo === codigo.trim() && form.nome === nome.trim());
}

export const formCategoriesQuery = queryOptions({
  queryKey: cacheKeys.formCategories,
  queryFn: ({ signal }) => responseData(ApiClient.get('/formularios/categorias', { signal }), list(category)),
});

/** Returns the categories that can be selected for a form. Forms keep a category that becomes inactive. */
export const filterActiveCategories = (categories: CategoryRecord[] = []) =>
  categories.filter(({ ativo }) => ativo);
