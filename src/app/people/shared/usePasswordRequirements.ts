/*
 * Loads the password rules from the portal or the global endpoint, as the scope says, and caches
 * them per scope and portal.
 */
import { useQuery } from '@tanstack/react-query';
import { ApiClient } from '../../../client/apiClient';
import { responseData } from '../../../client/responses';
import { type PasswordRequirements, passwordRequirements } from '../../../text/passwordPolicy';
import { cacheKeys } from '../../core/cacheKeys';
import { useAuth } from '../../core/session/authContext';

const ENDPOINTS = { portal: '/usuarios/requisitos-senha', global: '/plataforma/requisitos-senha' };

/** Requirements for another user's new password. While undefined, only the server checks the password. */
export function usePasswordRequirements(scope: keyof typeof ENDPOINTS): PasswordRequirements | undefined {
  // Part of the query key, so switching to another portal doesn't reuse the previous portal's
  // rules.
  const portalId = useAuth().session?.user.empresa_id;
  const { data } = useQuery({
    queryKey: [...cacheKeys.passwordRequirements, scope, portalId],
    queryFn: ({ signal }) => responseData(ApiClient.get(ENDPOINTS[scope], { signal }), passwordRequirements),
  });
  // Undefined while loading and after a failure without earlier data.
  return data;
}
