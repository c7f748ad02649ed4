import { useQuery } from '@tanstack/react-query';
import { ApiClient } from '../../../client/apiClient';
import { responseData } from '../../../client/responses';
import { type PasswordRequirements, passwordRequirements } from '../../../text/passwordPolicy';
import { cacheKeys } from '../../core/cacheKeys';
import { useAuth } from '../../core/session/authContext';

const ENDPOINTS = { portal: '/usuarios/requisitos-senha', global: '/plataforma/requisitos-senha' };

/** What a password needs that is given to somebody else. Until that is known, the server alone judges it. */
export function usePasswordRequirements(scope: keyof typeof ENDPOINTS): PasswordRequirements | undefined {
  const portalId = useAuth().session?.user.empresa_id;
  const { data } = useQuery({
    queryKey: [...cacheKeys.passwordRequirements, scope, portalId],
    queryFn: ({ signal }) => responseData(ApiClient.get(ENDPOINTS[scope], { signal }), passwordRequirements),
  });
  return data;
}
