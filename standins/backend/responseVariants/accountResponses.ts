/*
 * Pairs the routes for login, profile, sessions, vocabulary and branding with the schemas of their
 * responses. The schemas come from the client's own records, so a change to one of them there also
 * changes what is described here.
 */
import {
  accessiblePortals,
  endedSessions,
  profile,
  sessionRecord,
  userSession,
} from '../../../src/client/records/account';
import { portalBranding, portalVocabulary } from '../../../src/client/records/portal';
import { list } from '../../../src/text/data/schema';
import { passwordRequirements } from '../../../src/text/passwordPolicy';
import type { ResponseSchemas } from './minimizeResponse';

/**
 * A key is the HTTP method, a space and the path pattern, in which a parameter is written as `:id`
 * and not as a value. Routes that return several sessions wrap the schema of one session in
 * `list`.
 */
export const accountResponses: ResponseSchemas = {
  'POST /auth/login': sessionRecord,
  'POST /auth/selecionar-portal': sessionRecord,
  'POST /auth/trocar-portal': sessionRecord,
  'POST /auth/recuperar-sessao': sessionRecord,
  'POST /auth/refresh': sessionRecord,
  'GET /auth/portais': accessiblePortals,
  'GET /auth/me': profile,
  'PUT /auth/me': profile,
  'PUT /auth/me/foto': profile,
  'DELETE /auth/me/foto': profile,
  'GET /auth/me/password-requirements': passwordRequirements,
  'GET /auth/sessions': list(userSession),
  'DELETE /auth/sessions/:id': endedSessions,
  'POST /auth/sessions/encerrar-outras': endedSessions,
  'GET /auth/portal/sessions': list(userSession),
  'DELETE /auth/portal/sessions/:id': endedSessions,
  'POST /auth/portal/sessions/usuarios/:id/encerrar': endedSessions,
  'GET /nomenclaturas': portalVocabulary,
  'PUT /nomenclaturas': portalVocabulary,
  'GET /portal-branding': portalBranding,
  'PUT /portal-branding/:kind': portalBranding,
  'DELETE /portal-branding/:kind': portalBranding,
};
