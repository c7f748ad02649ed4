/**
 * Changes the global roles, the platform-wide block and the e-mail of accounts. Owners can't remove or block
 * themselves, so that one always remains.
 */
import type { GlobalRole } from '../../../../../src/client/records/account';
import { isOwner } from '../../../access';
import { findAccount } from '../../../data/backendData';
import type { Api } from '../../../http/api';
import { Body } from '../../../http/body';
import { conflict, forbidden, notFound, refusedValue } from '../../../http/failures';
import { endOneTimeTokensOf } from '../../../oneTimeTokens';
import { readEmail } from '../../../people/accounts';
import { block, GLOBAL_ROLES, grantRole, removeRole, unblock } from '../../../people/platform/globalRoles';
import { pendingResponsibilities } from '../../../people/platform/identities';
import { findIdentity } from './identities';

const LONGEST_REASON = 500;

export function identityAccessRoutes(api: Api): void {
  const { service } = api;
  const { data, clock } = service;

  api.guarded('PUT /identidades-globais/:id/acessos-plataforma/:role', isOwner, (_caller, { params }) => {
    grantRole(service, findIdentity(service, params.id), readRole(params.role));
  });

  api.guarded('DELETE /identidades-globais/:id/acessos-plataforma/:role', isOwner, (caller, { params }) => {
    const [account, role] = [findIdentity(service, params.id), readRole(params.role)];
    if (account === caller.account && role === 'PROPRIETARIO') {
      throw forbidden('Você não pode remover seu próprio acesso de Proprietário.');
    }
    removeRole(service, account, role);
  });

  api.guarded('PATCH /identidades-globais/:id/status-global', isOwner, (caller, request) => {
    const account = findIdentity(service, request.params.id);
    if (account === caller.account) throw forbidden('Você não pode bloquear ou desbloquear a si próprio.');
    const body = new Body(request.body);
    const outcome = { ativo: body.flag('ativo'), tokens_revogados: 0 };
    if (outcome.ativo) unblock(service, account);
    else {
      const reason = body.text('motivo');
      body.choice('confirmacao', ['BLOQUEAR']);
      outcome.tokens_revogados = block(service, account, reason, caller.account);
    }
    return { data: outcome };
  });

  api.guarded('GET /identidades-globais/:id/responsabilidades-pendentes', isOwner, (_caller, { params }) => ({
    data: pendingResponsibilities(data, findIdentity(service, params.id)),
  }));

  api.guarded('PATCH /identidades-globais/:id/email', isOwner, (_caller, request) => {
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
    if (findAccount(data, email)) throw conflict('Já existe uma conta com este e-mail.');
    account.email = email;
    account.updated_at = clock.stamp();
    endOneTimeTokensOf(service, account.id, 'DEFINIR_SENHA', 'ESCOLHER_PORTAL', 'RECUPERAR_SESSAO');
    return { data: { id: account.id } };
  });
}

function readRole(text: string): GlobalRole {
  const role = GLOBAL_ROLES.find((known) => known === text);
  if (!role) throw notFound();
  return role;
}
