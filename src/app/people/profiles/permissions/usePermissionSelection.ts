import { useQuery } from '@tanstack/react-query';
import { useMemo, useState } from 'react';
import { ApiClient } from '../../../../client/apiClient';
import { type DependencyIssue, fieldErrorsOf, normaliseError } from '../../../../client/errors';
import { offeredPermission } from '../../../../client/records/people/accessProfile';
import { responseData } from '../../../../client/responses';
import { list } from '../../../../text/data/schema';
import { cacheKeys } from '../../../core/cacheKeys';
import { usePortalWords } from '../../../core/vocabulary/usePortalWords';
import { permissionCatalogue } from './permissionCatalogue';
import { getInitialPermissionSelection, getPermissionsToSave } from './permissionSelection';
import { createPermissionNameGetter, groupPermissions } from './permissionTexts';

/** Form field in which the server's error about the permissions appears. */
export const PERMISSIONS_FIELD = 'permissoes';

/** The selection of permissions in a dialog, starting with those that the profile has. */
export function usePermissionSelection(held: readonly string[] = []) {
  const words = usePortalWords();
  const query = useQuery({
    queryKey: [...cacheKeys.profiles, 'permissoes'],
    queryFn: ({ signal }) =>
      responseData(ApiClient.get('/perfis/permissoes-disponiveis', { signal }), list(offeredPermission)),
  });
  const catalogue = useMemo(() => permissionCatalogue(words), [words]);
  const { groups, nameOf } = useMemo(() => {
    const offered = query.data ?? [];
    return {
      groups: groupPermissions(catalogue, offered),
      nameOf: createPermissionNameGetter(catalogue, offered),
    };
  }, [catalogue, query.data]);

  const start = getInitialPermissionSelection(
    held,
    query.data?.map(({ codigo }) => codigo),
  );
  const [chosen, setChosen] = useState<string[] | null>(null);
  /** Missing permissions reported by the server, until the selection changes. */
  const [issues, setIssues] = useState<DependencyIssue[]>([]);
  const selection = chosen ?? start;
  return {
    query,
    groups,
    nameOf,
    explanations: catalogue.explanations,
    selection,
    issues,
    dirty: selection.join() !== start.join(),
    select(next: string[]) {
      setChosen(next);
      setIssues([]);
    },
    codesToSave: () => getPermissionsToSave(selection, held),
    /** Converts the server's error to field errors, so that the form can focus the field. */
    readRefusal(failure: unknown) {
      const { dependencyIssues = [], message } = normaliseError(failure);
      setIssues(dependencyIssues);
      return dependencyIssues.length > 0 ? { [PERMISSIONS_FIELD]: message } : fieldErrorsOf(failure);
    },
  };
}

export type PermissionSelection = ReturnType<typeof usePermissionSelection>;
