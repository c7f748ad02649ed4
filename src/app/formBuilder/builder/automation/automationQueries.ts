/*
 * Defines the requests for a form's automation and for the options offered in its actions, as
 * query settings for React Query. Each response is passed to responseData together with the schema
 * that describes it.
 */
import { queryOptions } from '@tanstack/react-query';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { responseData } from '../../../../client/responses';
import { automationOptions } from '../../../../form/authoring/automationOptions';
import { formAutomation } from '../../../../form/authoring/automationRecords';
import { orDefaults } from '../../../../text/data/schema';
import { cacheKeys } from '../../../core/cacheKeys';

/**
 * The signal is optional, so the automation can also be loaded outside a query.
 */
export const loadFormAutomation = (formId: string, signal?: AbortSignal) =>
  responseData(
    ApiClient.get(apiPath`/formularios/${formId}/automacao-conclusao`, { signal }),
    // the response may be empty for a form without automation
    orDefaults(formAutomation),
  );

/**
 * The key depends on the form's id, so each form has its own cache entry.
 */
export const formAutomationQuery = (formId: string) =>
  queryOptions({
    queryKey: cacheKeys.formAutomation(formId),
    queryFn: ({ signal }) => loadFormAutomation(formId, signal),
  });

/**
 * A constant rather than a function, as the options don't depend on a form and share one cache
 * entry.
 */
export const automationOptionsQuery = queryOptions({
  queryKey: cacheKeys.automationOptions,
  queryFn: ({ signal }) =>
    responseData(ApiClient.get('/formularios/automacoes/opcoes', { signal }), automationOptions),
});
