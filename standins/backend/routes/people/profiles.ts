/** Permission profiles: named sets of permissions that are assigned to users. */
import { randomUUID } from 'node:crypto';
import type { AccessProfile as ProfileRecord } from '../../../../src/client/records/people/accessProfile';
import { hasPermission, hasPermissionFor } from '../../access';
import type { Portal } from '../../data/backendData';
import type { AccessProfile } from '../../data/people';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';
import { conflict, notFound, refusedValue } from '../../http/failures';
import { sortedByName } from '../../http/lists';
import { isActiveMember, membersOf } from '../../people/members';
import { offeredPermissions, readPermissions } from '../../people/permissions';

/**
 * All handlers work directly on the Portal's own profile map. The writing ones read and check the
 * whole request before they assign anything, so a refused request leaves the stored profile as it
 * was.
 */
export function addProfileCatalogueRoutes(api: Api): void {
  const { data } = api.service;
  const mayRead = hasPermissionFor('PERFIS_');
  const mayEdit = hasPermission('PERFIS_EDITAR');

  api.guarded('GET /perfis', mayRead, ({ portal }, { query }) => {
    const active = membersOf(data, portal).filter(isActiveMember);
    // The count is worked out on each request from the members that pass isActiveMember: if three
    // members hold a profile and one of them is inactive, it is 2. The spread makes a new object,
    // so the count never ends up in the stored profile.
    const profiles = sortedByName([...portal.perfis.values()]).map(
      (profile): ProfileRecord => ({
        ...profile,
        usuarios_ativos_count: active.filter(({ link }) => link.perfil_ids.includes(profile.id)).length,
      }),
    );
    // Any status other than the two known words, or none at all, keeps the full list. With
    // status=INATIVO the comparison is against false, so just the inactive profiles remain.
    const isAsked = ({ ativo }: ProfileRecord) =>
      !['ATIVO', 'INATIVO'].includes(query.status ?? '') || ativo === (query.status === 'ATIVO');
    return { data: profiles.filter(isAsked) };
  });

  api.guarded('GET /perfis/permissoes-disponiveis', mayRead, () => ({ data: offeredPermissions }));

  api.guarded('POST /perfis', hasPermission('PERFIS_CRIAR'), ({ portal }, { body }) => {
    const texts = readProfileTexts(portal, body);
    const permissoes = readPermissions(new Body(body).list('permissoes'));
    const id = randomUUID();
    portal.perfis.set(id, { id, ...texts, ativo: true, protegido: false, permissoes });
  });

  api.guarded('PUT /perfis/:id', mayEdit, ({ portal }, { params, body }) => {
    const profile = findProfile(portal, params.id);
    const texts = readProfileTexts(portal, body, profile);
    assertProfileIsActive(profile);
    // A protected profile may still get a new description, but its name has to come back exactly
    // as stored; even a change of case is refused.
    if (profile.protegido && texts.nome !== profile.nome) throw profileIsProtected();
    Object.assign(profile, texts);
  });

  api.guarded('PUT /perfis/:id/permissoes', mayEdit, ({ portal }, { params, body }) => {
    const profile = findProfile(portal, params.id);
    const codes = readPermissions(new Body(body).list('permissoes'), profile.permissoes);
    assertProfileIsActive(profile);
    if (profile.protegido) throw profileIsProtected();
    // The codes sent replace the former list as a whole, so a permission left out of the request
    // is taken away.
    profile.permissoes = codes;
  });

  api.guarded('PATCH /perfis/:id/status', mayEdit, ({ portal }, { params, body }) => {
    const profile = findProfile(portal, params.id);
    const ativo = new Body(body).boolean('ativo');
    // There is no check for an active profile here, because this route is the way to reactivate
    // one.
    if (profile.protegido) throw profileIsProtected();
    profile.ativo = ativo;
  });
}

/**
 * The search covers one Portal's map, so the id of a profile in another Portal counts as not
 * found.
 */
export function findProfile({ perfis }: Portal, id: string): AccessProfile {
  const profile = perfis.get(id);
  if (!profile) throw notFound();
  return profile;
}

export function assertProfileIsActive({ ativo }: AccessProfile): void {
  if (!ativo) throw conflict('Este perfil está inativo. Ative-o antes de alterá-lo.');
}

const profileIsProtected = () => conflict('O perfil dos Administradores é protegido.');

/**
 * When editing, own must be the very object held in the map: it is skipped by identity, and a copy
 * would make an unchanged name clash with itself.
 */
function readProfileTexts({ perfis }: Portal, requestBody: unknown, own?: AccessProfile) {
  const body = new Body(requestBody);
  const nome = body.text('nome');
  // This comparison ignores case but not accents: "Gestor" and "gestor" clash, "Gestão" and
  // "Gestao" don't.
  const isSame = (other: string) => other.localeCompare(nome, 'pt-BR', { sensitivity: 'accent' }) === 0;
  if ([...perfis.values()].some((other) => other !== own && isSame(other.nome))) {
    throw refusedValue('Já existe um perfil com este nome.', 'nome');
  }
  return { nome, descricao: body.optionalText('descricao') ?? '' };
}
