/*
 * Lets platform owners list, create, change and delete Portals, and read the storage use and the
 * password requirements of the platform. The handlers look up the Portal, have the body read and
 * checked, and leave the change itself to the functions for Portals. Lists and single answers are
 * built from the same record, so a client sees one shape everywhere.
 */
import { isPlatformOwner } from '../../../access';
import type { Portal } from '../../../data/backendData';
import type { Api } from '../../../http/api';
import { Body } from '../../../http/body';
import { notFound } from '../../../http/failures';
import { sortedByName } from '../../../http/lists';
import { passwordRequirements } from '../../../passwords';
import {
  changePortal,
  createPortal,
  platformPortalRecord,
  readPortalNames,
  readPortalSettings,
  removePortal,
  storageUsage,
} from '../../../people/platform/portals';
import { securityPolicyFor } from '../../../policies';

export function addPlatformPortalRoutes(api: Api): void {
  const { service } = api;
  const { data } = service;

  api.guarded('GET /plataforma/portais', isPlatformOwner, () => ({
    data: sortedByName([...data.portals.values()]).map((portal) => platformPortalRecord(data, portal)),
  }));

  api.guarded('POST /plataforma/portais', isPlatformOwner, (_caller, request, reply) => {
    const portal = createPortal(service, readPortalNames(data, new Body(request.body)));
    reply.code(201);
    return { data: platformPortalRecord(data, portal) };
  });

  api.guarded('PUT /plataforma/portais/:id', isPlatformOwner, (_caller, { params, body }) => {
    const portal = findPortal(params.id);
    const settings = readPortalSettings(new Body(body));
    // The Portal itself is passed to the check of the names, so its own CNPJ doesn't count as
    // taken when it is sent unchanged. Both readers finish before changePortal starts, so a
    // refused body changes nothing.
    changePortal(service, portal, { ...readPortalNames(data, new Body(body), portal), ...settings });
    return { data: platformPortalRecord(data, portal) };
  });

  api.guarded('DELETE /plataforma/portais/:id', isPlatformOwner, (_caller, { params }) => {
    // Whether the Portal may go is decided in removePortal, which answers with a conflict once an
    // administrator was added.
    removePortal(service, findPortal(params.id));
  });

  api.guarded('GET /plataforma/storage-usage', isPlatformOwner, () => ({ data: storageUsage(data) }));

  api.guarded('GET /plataforma/requisitos-senha', isPlatformOwner, () => ({
    data: passwordRequirements(securityPolicyFor(data, undefined)),
  }));

  // A function declaration is hoisted, so the handlers above can use it. It throws for an unknown
  // id, before anything is changed.
  function findPortal(id: string): Portal {
    const portal = data.portals.get(id);
    if (!portal) throw notFound();
    return portal;
  }
}
