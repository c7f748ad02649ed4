/** Adds users to a Portal, and changes them. All checks run before the first write. */
import { randomUUID } from 'node:crypto';
import type { UserSave } from '../../../../src/client/records/people/user';
import { type Caller, findPortalLink, hasPermission } from '../../access';
import { type BackendData, findAccountByEmail, type Portal } from '../../data/backendData';
import type { PortalLink } from '../../data/people';
import { Body } from '../../http/body';
import { conflict, forbidden, refusedValue } from '../../http/failures';
import type { Service } from '../../service';
import { endForbiddenSessions } from '../../sessions';
import { createAccount, readEmail } from '../accounts';
import { assertAdministratorRemains, type Member } from '../members';
import { hasInactivationObstacles } from './inactivation';

/**
 * The spreadsheet import reads its rows with this function too, so a rule changed here applies to
 * both.
 */
export function readUser(requestBody: unknown): UserSave {
  const body = new Body(requestBody);
  return {
    codigo_identificacao: body.text('codigo_identificacao'),
    nome: body.text('nome'),
    email: readEmail(body),
    telefone: body.optionalText('telefone'),
    ativo: body.boolean('ativo'),
  };
}

/**
 * The account with the same e-mail is skipped, so that users can keep their own code. Accounts
 * without a link to this Portal give undefined, which equals no code, so codes need to be unique
 * only within a Portal.
 */
export function assertCodeIsFree(
  data: BackendData,
  portal: Portal,
  { codigo_identificacao, email }: UserSave,
): void {
  for (const account of data.accounts.values()) {
    if (
      account.email === email ||
      findPortalLink(account, portal)?.codigo_identificacao !== codigo_identificacao
    )
      continue;
    throw refusedValue('Este código já é usado por outra pessoa.', 'codigo_identificacao');
  }
}

export function assertMayChangeStatus(
  data: BackendData,
  caller: Caller,
  member: Member,
  ativo: boolean,
): void {
  // An unchanged status needs no permission, so callers who may not deactivate users can still
  // save other fields.
  if (ativo === member.link.ativo) return;
  if (ativo) {
    if (member.account.bloqueio) {
      throw refusedValue('Usuário bloqueado na plataforma. Não é possível ativá-lo neste Portal.');
    }
    return;
  }
  // The permission is tested before the obstacles, so a caller without it is not told whether
  // there are any.
  if (!hasPermission('USUARIOS_INATIVAR')(caller)) throw forbidden();
  if (hasInactivationObstacles(caller.portal, member)) {
    throw conflict('Há pendências operacionais que impedem a inativação deste usuário.');
  }
  // Checked apart from the obstacles, as a person without any open work can still be the last
  // administrator.
  assertAdministratorRemains(data, caller.portal, [member.account]);
}

/** An existing account with this e-mail is linked to the Portal, and keeps its name and phone. */
export function addUser(service: Service, caller: Caller, user: UserSave): void {
  const { data, clock } = service;
  const { portal } = caller;
  const known = findAccountByEmail(data, user.email);
  const link = known && findPortalLink(known, portal);
  // Only an active link is refused. An inactive one is taken up again below.
  if (link?.ativo) throw conflict('Este usuário já está vinculado a este Portal.');
  assertCodeIsFree(data, portal, user);
  const { codigo_identificacao, ativo, nome, email, telefone } = user;
  // Reuses the old link instead of adding a second one to the same Portal. Its profiles and teams
  // stay as they were; only the code, the status and the time change.
  if (known && link) {
    assertMayChangeStatus(data, caller, { account: known, link }, ativo);
    Object.assign(link, { codigo_identificacao, ativo, updated_at: clock.timestamp() });
    return;
  }
  // The account is created only now, after the code has been checked, so a refusal leaves no
  // account without a link. An account known from another Portal just gets one more link.
  const account = known ?? createAccount(service, { nome, email, telefone });
  account.vinculos.push(createPortalLink(service, portal, { codigo_identificacao, ativo, origem: 'PORTAL' }));
}

/**
 * A new link starts without profiles and teams, which must be given afterwards. One clock reading
 * serves both times, so they are equal until the first change.
 */
export function createPortalLink(
  { clock }: Service,
  portal: Portal,
  facts: Pick<PortalLink, 'codigo_identificacao' | 'ativo' | 'origem'>,
): PortalLink {
  const now = clock.timestamp();
  return {
    id: randomUUID(),
    empresa_id: portal.id,
    ...facts,
    perfil_ids: [],
    equipes: [],
    created_at: now,
    updated_at: now,
  };
}

export function changeUser(service: Service, caller: Caller, member: Member, user: UserSave): void {
  const { account, link } = member;
  if (user.email !== account.email) throw refusedValue('O e-mail não pode ser alterado aqui.', 'email');
  assertCodeIsFree(service.data, caller.portal, user);
  // Must come after the code check and before the other writes. It is the last step that can
  // refuse, and it writes the status itself, so a refusal here leaves the name, phone and code
  // untouched.
  changeUserStatus(service, caller, member, user.ativo);
  const { nome, telefone, codigo_identificacao } = user;
  const updated_at = service.clock.timestamp();
  Object.assign(account, { nome, telefone, updated_at });
  Object.assign(link, { codigo_identificacao, updated_at });
}

export function changeUserStatus(service: Service, caller: Caller, member: Member, ativo: boolean): void {
  assertMayChangeStatus(service.data, caller, member, ativo);
  Object.assign(member.link, { ativo, updated_at: service.clock.timestamp() });
  // Runs after the write, as it gets only the service and must find the new status in the stored
  // data.
  endForbiddenSessions(service);
}
