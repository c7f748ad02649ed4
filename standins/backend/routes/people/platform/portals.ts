import { isOwner } from '../../../access';
import type { Portal } from '../../../data/backendData';
import type { Api } from '../../../http/api';
import { Body } from '../../../http/body';
import { notFound } from '../../../http/failures';
import { sortedByName } from '../../../http/lists';
import { passwordRequirements } from '../../../passwords';
import {
  changePortal,
  createPortal,
  platformPortal,
  readPortal,
  readSettings,
  removePortal,
  storageUsage,
} from '../../../people/platform/portals';
import { policyFor } from '../../../policies';

export function platformPortalRoutes(api: Api): void {
  const { service } = api;
  const { data } = service;

  api.guarded('GET /plataforma/portais', isOwner, () => ({
    data: sortedByName([...data.portals.values()]).map((portal) => platformPortal(data, portal)),
  }));

  api.guarded('POST /plataforma/portais', isOwner, (_caller, request, reply) => {
    const portal = createPortal(service, readPortal(data, new Body(request.body)));
    reply.code(201);
    return { data: platformPortal(data, portal) };
  });

  api.guarded('PUT /plataforma/portais/:id', isOwner, (_caller, { params, body }) => {
    const portal = findPortal(params.id);
    const settings = readSettings(new Body(body));
    changePortal(service, portal, { ...readPortal(data, new Body(body), portal), ...settings });
    return { data: platformPortal(data, portal) };
  });

  api.guarded('DELETE /plataforma/portais/:id', isOwner, (_caller, { params }) => {
    removePortal(service, findPortal(params.id));
  });

  api.guarded('GET /plataforma/storage-usage', isOwner, () => ({ data: storageUsage(data) }));

  api.guarded('GET /plataforma/requisitos-senha', isOwner, () => ({
    data: passwordRequirements(policyFor(data, undefined)),
  }));

  function findPortal(id: string): Portal {
    const portal = data.portals.get(id);
    if (!portal) throw notFound();
    return portal;
  }
}
