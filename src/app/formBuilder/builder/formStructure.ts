/*
 * Loads what the form builder edits as one cached value per form id: the form record, its sections
 * and the question types on offer.
 */
import { queryOptions } from '@tanstack/react-query';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { responseData } from '../../../client/responses';
import { formRecord, offeredQuestionType } from '../../../form/authoring/records';
import { type FormBuilderData, sortSectionsByOrder } from '../../../form/authoring/structure';
import { editableForm } from '../../../form/records/formRecords';
import { list } from '../../../text/data/schema';
import { cacheKeys } from '../../core/cacheKeys';

export const formStructureQuery = (formId: string) =>
  queryOptions({
    queryKey: cacheKeys.formStructure(formId),
    async queryFn({ signal }): Promise<FormBuilderData> {
      // The requests run in parallel and share the query's abort signal. If one of them fails, the
      // whole query fails, so the result is never a form without its sections.
      const [form, sections, types] = await Promise.all([
        responseData(ApiClient.get(apiPath`/formularios/${formId}`, { signal }), formRecord),
        responseData(
          ApiClient.get(apiPath`/formularios/${formId}/estrutura`, { signal }),
          list(editableForm.section),
        ),
        responseData(ApiClient.get('/formularios/tipos-pergunta', { signal }), list(offeredQuestionType)),
      ]);
      // Sorted before caching, so that components reading this query need not sort the sections
      // themselves.
      return { form, sections: sortSectionsByOrder(sections), types };
    },
  });
