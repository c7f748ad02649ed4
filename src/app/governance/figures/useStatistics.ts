import { useQuery } from '@tanstack/react-query';
import { ApiClient } from '../../../client/apiClient';
import { responseData } from '../../../client/responses';
import type { Schema } from '../../../text/data/schema';
import { useAuth } from '../../core/session/authContext';

/** Loads statistics from the server, and reloads them each time the screen is opened. */
export function useStatistics<Data>(
  key: readonly string[],
  path: string,
  description: Schema<Data>,
  params?: Record<string, string>,
) {
  const user = useAuth().session?.user;
  return useQuery({
    queryKey: [...key, user?.id, user?.empresa_id, params],
    queryFn: ({ signal }) => responseData(ApiClient.get(path, { params, signal }), description),
    refetchOnMount: 'always',
  });
}

/** Returns the filters that are set, as request parameters. */
export function getActiveFilters<Name extends string>(
  filters: Record<Name, string>,
  names = Object.keys(filters) as Name[],
): Record<string, string> {
  return Object.fromEntries(names.flatMap((name) => (filters[name] ? [[name, filters[name]]] : [])));
}
