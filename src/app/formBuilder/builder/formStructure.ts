/** The form that is being built, with all its parts, as the builder and the preview read it. */
import { queryOptions } from '@tanstack/react-query';
import { dataOf } from '../../../client/answers';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import type { FormRecord, QuestionTypeRecord } from '../../../form/authoring/records';
import { type FormBuilderData, inShownOrder } from '../../../form/authoring/structure';
import type { FormSection } from '../../../form/records/formRecords';
import { cacheKeys } from '../../core/cacheKeys';

export const formStructureQuery = (formId: string) =>
  queryOptions({
    queryKey: cacheKeys.formStructure(formId),
    async queryFn({ signal }): Promise<FormBuilderData> {
      const [form, sections, types] = await Promise.all([
        dataOf<FormRecord>(ApiClient.get(apiPath`/formularios/${formId}`, { signal })),
        dataOf<FormSection[]>(ApiClient.get(apiPath`/formularios/${formId}/estrutura`, { signal })),
        dataOf<QuestionTypeRecord[]>(ApiClient.get('/formularios/tipos-pergunta', { signal })),
      ]);
      return { form, sections: inShownOrder(sections), types };
    },
  });
