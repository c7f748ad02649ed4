import { queryOptions } from '@tanstack/react-query';
import { dataOf } from '../../../../client/answers';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import type { AutomationOptions } from '../../../../form/authoring/automationOptions';
import type { FormAutomation } from '../../../../form/authoring/automationRecords';
import { cacheKeys } from '../../../core/cacheKeys';

export const automationQuery = (formId: string) =>
  queryOptions({
    queryKey: cacheKeys.formAutomation(formId),
    queryFn: ({ signal }) =>
      dataOf<FormAutomation>(ApiClient.get(apiPath`/formularios/${formId}/automacao-conclusao`, { signal })),
  });

export const automationOptionsQuery = queryOptions({
  queryKey: cacheKeys.automationOptions,
  queryFn: ({ signal }) =>
    dataOf<AutomationOptions>(ApiClient.get('/formularios/automacoes/opcoes', { signal })),
});
