/*
 * Pairs the routes for users, access profiles, teams, global identities and the platform with the
 * client's schemas of their responses. minimizeResponse merges these pairs into one table; on a
 * request, the schema found by route guides omitOptionalMembers through the data. Lists are
 * wrapped in `list`, so that the walk reaches the records in them, and a record with a string id
 * is then reduced or left complete by that id.
 */
import {
  accessProfile,
  offeredPermission,
  profileBatchResult,
  profileUser,
} from '../../../src/client/records/people/accessProfile';
import {
  globalIdentity,
  globalIdentityDetail,
  globalStatusChange,
  identityPortalOption,
  pendingResponsibility,
  temporaryPassword,
} from '../../../src/client/records/people/globalIdentity';
import { inactivationReport } from '../../../src/client/records/people/inactivation';
import { platformPortal, storageUsage, supportUser } from '../../../src/client/records/people/platform';
import { team, teamCandidate, teamMember } from '../../../src/client/records/people/team';
import {
  assignedProfile,
  passwordLink,
  portalUser,
  userChoice,
  userFilterOptions,
  userLookup,
  userTeamLink,
} from '../../../src/client/records/people/user';
import { userImportPreview } from '../../../src/client/records/people/userImport';
import { list } from '../../../src/text/data/schema';
import { passwordRequirements } from '../../../src/text/passwordPolicy';
import type { ResponseSchemas } from './minimizeResponse';

/**
 * Fixed and parameterized paths can stand side by side, as the lookup uses the pattern of the
 * route that Fastify chose and not the URL: `/usuarios/grid` finds `list(portalUser)`, not the
 * `portalUser` of `/usuarios/:id`. Within the list, a user with id `u1` (117 + 49 = 166, even)
 * stays complete, while `u2` (167, odd) is reduced. The order of entries has no effect.
 */
export const peopleResponses: ResponseSchemas = {
  'GET /usuarios': list(userChoice),
  'GET /usuarios/:id': portalUser,
  'GET /usuarios/:id/dependencias-inativacao': inactivationReport,
  'GET /usuarios/:id/equipes': list(userTeamLink),
  'GET /usuarios/:id/perfis': list(assignedProfile),
  'GET /usuarios/exportacao': list(portalUser),
  'GET /usuarios/filter-options': userFilterOptions,
  'GET /usuarios/grid': list(portalUser),
  'GET /usuarios/lookup': userLookup,
  'GET /usuarios/requisitos-senha': passwordRequirements,
  'POST /usuarios/:id/link-primeira-senha': passwordLink,
  'POST /usuarios/importacao/preview': userImportPreview,
  'GET /perfis': list(accessProfile),
  'GET /perfis/:id/usuarios': list(profileUser),
  'GET /perfis/permissoes-disponiveis': list(offeredPermission),
  'POST /perfis/:id/usuarios/desvincular-lote': profileBatchResult,
  'POST /perfis/:id/usuarios/vincular-lote': profileBatchResult,
  'GET /equipes': list(team),
  'GET /equipes/:id/usuarios': list(teamMember),
  'GET /equipes/:id/usuarios-disponiveis': list(teamCandidate),
  'GET /identidades-globais': list(globalIdentity),
  'GET /identidades-globais/:id': globalIdentityDetail,
  'GET /identidades-globais/:id/responsabilidades-pendentes': list(pendingResponsibility),
  'GET /identidades-globais/portais-opcoes': list(identityPortalOption),
  'PATCH /identidades-globais/:id/status-global': globalStatusChange,
  'POST /identidades-globais': temporaryPassword,
  'POST /identidades-globais/:id/redefinir-senha': temporaryPassword,
  'GET /plataforma/portais': list(platformPortal),
  'GET /plataforma/requisitos-senha': passwordRequirements,
  'GET /plataforma/storage-usage': storageUsage,
  'GET /plataforma/suportes': list(supportUser),
};
