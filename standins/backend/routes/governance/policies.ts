import { holdsExactly, isOwner } from '../../access';
import { changePlatformPolicy, impactOf } from '../../governance/policies/platformPolicy';
import { changePortalPolicy, portalPolicyState } from '../../governance/policies/portalPolicy';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';

export function securityPolicyRoutes(api: Api): void {
  const { data } = api.service;
  const managesPolicy = holdsExactly('POLITICAS_SEGURANCA_GERENCIAR');

  api.guarded('GET /politicas-seguranca', managesPolicy, ({ portal }) => ({
    data: portalPolicyState(data, portal),
  }));

  api.guarded('PUT /politicas-seguranca', managesPolicy, ({ portal }, request) => {
    changePortalPolicy(data, portal, new Body(request.body));
    return { data: portalPolicyState(data, portal) };
  });

  api.guarded('GET /plataforma/politicas-seguranca', isOwner, () => ({ data: data.platformPolicy }));

  api.guarded('POST /plataforma/politicas-seguranca/preview-impacto', isOwner, (_caller, request) => ({
    data: impactOf(data, new Body(request.body)),
  }));

  api.guarded('PUT /plataforma/politicas-seguranca', isOwner, (_caller, request) => {
    const remediated_portals_count = changePlatformPolicy(data, new Body(request.body));
    return { data: { ...data.platformPolicy, remediated_portals_count } };
  });
}
