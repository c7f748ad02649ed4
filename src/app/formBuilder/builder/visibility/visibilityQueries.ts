/*
 * Defines how the visibility of a form and its selectable users are fetched, checked against their
 * schemas and cached. Both are functions of the form's id, which is part of each key, so that two
 * forms never share an entry.
 */
import { queryOptions } from '@tanstack/react-query';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { responseData } from '../../../../client/responses';
import { formVisibility, visibilityUserOption } from '../../../../form/authoring/records';
import { list } from '../../../../text/data/schema';
import { cacheKeys } from '../../../core/cacheKeys';

export const formVisibilityQuery = (formId: string) =>
  queryOptions({
    queryKey: cacheKeys.formVisibility(formId),
    // The signal lets React Query abort a request whose result is no longer needed.
    queryFn: ({ signal }) =>
      responseData(ApiClient.get(apiPath`/formularios/${formId}/visibilidade`, { signal }), formVisibility),
  });

/** Users who can be allowed to execute the form. */
export const formVisibilityUsersQuery = (formId: string) =>
  queryOptions({
    queryKey: [...cacheKeys.formPeople, formId],
    queryFn: ({ signal }) =>
      responseData(
        ApiClient.get(apiPath`/formularios/${formId}/visibilidade/usuarios-disponiveis`, { signal }),
        list(visibilityUserOption),
      ),
  });
