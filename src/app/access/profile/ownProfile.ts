import { useQuery, useQueryClient } from '@tanstack/react-query';
import { ApiClient } from '../../../client/apiClient';
import { type Profile, profile as profileOfUser } from '../../../client/records/account';
import { responseData } from '../../../client/responses';
import { useAuth } from '../../core/session/authContext';

const QUERY_KEY = ['my-profile'];

export const readOwnProfile = (signal?: AbortSignal) =>
  responseData(ApiClient.get('/auth/me', { signal }), profileOfUser);

export function useOwnProfile({ enabled }: { enabled: boolean }) {
  return useQuery({
    queryKey: QUERY_KEY,
    queryFn: ({ signal }) => readOwnProfile(signal),
    enabled,
  });
}

/** Returns a function that applies a saved change to the session, which the header shows, and to the cached profile. */
export function useUpdateCachedProfile() {
  const { updateSessionUser } = useAuth();
  const queryClient = useQueryClient();
  return (changes: Partial<Profile>) => {
    const { telefone: _notInSession, ...user } = changes;
    updateSessionUser(user);
    queryClient.setQueryData<Profile>(QUERY_KEY, (before) => before && { ...before, ...changes });
    // refetches, as a response in flight may be older than the change
    queryClient.invalidateQueries({ queryKey: QUERY_KEY });
  };
}
