/** The form that is being built, with all its parts, as the builder and the preview read it. */
import { queryOptions } from '@tanstack/react-query';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { dataOf } from '../../../client/responses';
import { formRecord, offeredQuestionType } from '../../../form/authoring/records';
import { type FormBuilderData, inShownOrder } from '../../../form/authoring/structure';
import { livingForm } from '../../../form/records/formRecords';
import { list } from '../../../text/data/door';
import { cacheKeys } from '../../core/cacheKeys';

export const formStructureQuery = (formId: string) =>
  queryOptions({
    queryKey: cacheKeys.formStructure(formId),
    async queryFn({ signal }): Promise<FormBuilderData> {
      const [form, sections, types] = await Promise.all([
        dataOf(ApiClient.get(apiPath`/formularios/${formId}`, { signal }), formRecord),
        dataOf(
          ApiClient.get(apiPath`/formularios/${formId}/estrutura`, { signal }),
          list(livingForm.section),
        ),
        dataOf(ApiClient.get('/formularios/tipos-pergunta', { signal }), list(offeredQuestionType)),
      ]);
      return { form, sections: inShownOrder(sections), types };
    },
  });
