/*
 * Lets a Portal's administrators read and change its security settings, and platform owners those
 * of the whole platform. The handlers only wrap the request body and shape the reply, while the
 * checks of versions and limits happen in the functions they call. Both kinds of change write to
 * the shared backend data, so the replies are built after the change has been made.
 */
import { hasExactPermission, isPlatformOwner } from '../../access';
import { changePlatformPolicy, previewPolicyImpact } from '../../governance/policies/platformPolicy';
import { changePortalPolicy, portalPolicyWithLimits } from '../../governance/policies/portalPolicy';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';

export function addSecurityPolicyRoutes(api: Api): void {
  const { data } = api.service;
  const managesPolicy = hasExactPermission('POLITICAS_SEGURANCA_GERENCIAR');

  api.guarded('GET /politicas-seguranca', managesPolicy, ({ portal }) => ({
    data: portalPolicyWithLimits(data, portal),
  }));

  api.guarded('PUT /politicas-seguranca', managesPolicy, ({ portal }, request) => {
    changePortalPolicy(data, portal, new Body(request.body));
    return { data: portalPolicyWithLimits(data, portal) };
  });

  api.guarded('GET /plataforma/politicas-seguranca', isPlatformOwner, () => ({ data: data.platformPolicy }));

  // Separate from the change itself, so that an owner can see the effects on Portals before
  // agreeing to them.
  api.guarded(
    'POST /plataforma/politicas-seguranca/preview-impacto',
    isPlatformOwner,
    (_caller, request) => ({
      data: previewPolicyImpact(data, new Body(request.body)),
    }),
  );

  api.guarded('PUT /plataforma/politicas-seguranca', isPlatformOwner, (_caller, request) => {
    // This must run before the policy is spread into the reply, or the owner would get the old
    // version number back.
    const remediated_portals_count = changePlatformPolicy(data, new Body(request.body));
    return { data: { ...data.platformPolicy, remediated_portals_count } };
  });
}
