/**
 * Changes the global roles, the platform-wide block and the e-mail of accounts. Owners can't remove or block
 * themselves, so that one always remains.
 */
import type { GlobalRole } from '../../../../../src/client/records/account';
import { isPlatformOwner } from '../../../access';
import { findAccountByEmail } from '../../../data/backendData';
import type { Api } from '../../../http/api';
import { Body } from '../../../http/body';
import { conflict, forbidden, notFound, refusedValue } from '../../../http/failures';
import { revokeOneTimeTokensOf } from '../../../oneTimeTokens';
import { readEmail } from '../../../people/accounts';
import {
  block,
  GLOBAL_ROLES,
  grantGlobalRole,
  removeGlobalRole,
  unblock,
} from '../../../people/platform/globalRoles';
import { pendingTargetsByPortal } from '../../../people/platform/identities';
import { findIdentity } from './identities';

/**
 * Applies to the reason for an e-mail change, and appears in its error message too. A reason of
 * exactly 500 characters passes, one of 501 is refused.
 */
const LONGEST_REASON = 500;

export function addIdentityAccessRoutes(api: Api): void {
  const { service } = api;
  const { data, clock } = service;

  api.guarded(
    'PUT /identidades-globais/:id/acessos-plataforma/:role',
    isPlatformOwner,
    (_caller, { params }) => {
      // Both lookups run before the grant, so an unknown account or role ends in "not found" with
      // nothing changed.
      grantGlobalRole(service, findIdentity(service, params.id), readGlobalRole(params.role));
    },
  );

  api.guarded(
    'DELETE /identidades-globais/:id/acessos-plataforma/:role',
    isPlatformOwner,
    (caller, { params }) => {
      const [account, role] = [findIdentity(service, params.id), readGlobalRole(params.role)];
      // Only the owner role is protected from its holder. Owners may still remove another global
      // role from themselves, and the owner role from other owners.
      if (account === caller.account && role === 'PROPRIETARIO') {
        throw forbidden('Você não pode remover seu próprio acesso de Proprietário.');
      }
      removeGlobalRole(service, account, role);
    },
  );

  api.guarded('PATCH /identidades-globais/:id/status-global', isPlatformOwner, (caller, request) => {
    const account = findIdentity(service, request.params.id);
    // Stands before the body is read and covers both directions, so callers can't unblock
    // themselves either.
    if (account === caller.account) throw forbidden('Você não pode bloquear ou desbloquear a si próprio.');
    const body = new Body(request.body);
    // The count of revoked tokens stays 0 when unblocking, so the response has the same shape in
    // both cases.
    const outcome = { ativo: body.boolean('ativo'), tokens_revogados: 0 };
    if (outcome.ativo) unblock(service, account);
    else {
      // The reason and the confirmation are read just for a block; unblocking needs nothing but
      // ativo. The result of the choice isn't used, as the call is there for its check.
      const reason = body.text('motivo');
      body.choice('confirmacao', ['BLOQUEAR']);
      // The number that block returns becomes tokens_revogados, and the caller is passed along as
      // the one who blocks.
      outcome.tokens_revogados = block(service, account, reason, caller.account);
    }
    return { data: outcome };
  });

  api.guarded(
    'GET /identidades-globais/:id/responsabilidades-pendentes',
    isPlatformOwner,
    (_caller, { params }) => ({
      data: pendingTargetsByPortal(data, findIdentity(service, params.id)),
    }),
  );

  api.guarded('PATCH /identidades-globais/:id/email', isPlatformOwner, (_caller, request) => {
    const account = findIdentity(service, request.params.id);
    const body = new Body(request.body);
    const email = readEmail(body);
    if (body.text('motivo').length > LONGEST_REASON) {
      throw refusedValue(`O motivo pode ter até ${LONGEST_REASON} caracteres.`, 'motivo');
    }
    body.choice('confirmacao', ['ALTERAR EMAIL']);
    if (body.text('email_anterior').toLowerCase() !== account.email) {
      throw conflict('O e-mail desta conta mudou. Confira o atual e tente novamente.');
    }
    // The last check before the first write, so a refused request leaves the address, the
    // timestamp and the tokens as they were.
    if (findAccountByEmail(data, email)) throw conflict('Já existe uma conta com este e-mail.');
    account.email = email;
    account.updated_at = clock.timestamp();
    // One-time tokens issued before the change must not outlive it. They are selected by account
    // id, which stays the same when the address changes.
    revokeOneTimeTokensOf(service, account.id, 'DEFINIR_SENHA', 'ESCOLHER_PORTAL', 'RECUPERAR_SESSAO');
    return { data: { id: account.id } };
  });
}

/**
 * Finds the role in the known list instead of casting the text, so the result is a real
 * GlobalRole. An unknown role counts as "not found" because it is part of the path, whereas the
 * route that creates accounts refuses it as a wrong value in the body.
 */
function readGlobalRole(text: string): GlobalRole {
  const role = GLOBAL_ROLES.find((known) => known === text);
  if (!role) throw notFound();
  return role;
}
