/** The user's own account: profile, photo and password. */
import type { Profile } from '../../../../src/client/records/account';
import { type Caller, signedIn } from '../../access';
import type { Account } from '../../data/people';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';
import { refusedValue } from '../../http/failures';
import { inspectImage, MB, readUploadedFile, sendFile } from '../../http/uploads';
import { readOneTimeToken } from '../../oneTimeTokens';
import { assertAllowedPassword, isCorrectPassword, passwordRequirements } from '../../passwords';
import { setPassword } from '../../people/passwords';
import { securityPolicyFor } from '../../policies';
import type { Service } from '../../service';
import { sessionUser } from '../../sessions';

export function addProfileRoutes(api: Api): void {
  const { service } = api;
  const { data, clock } = service;

  api.guarded('GET /auth/me', signedIn, (caller) => ({ data: profileOf(caller) }));

  api.guarded('PUT /auth/me', signedIn, (caller, request) => {
    const body = new Body(request.body);
    const { account } = caller;
    // The body must repeat the account's e-mail, which can differ in capitals but not otherwise.
    if (body.text('email').toLowerCase() !== account.email) {
      throw refusedValue('O e-mail não pode ser alterado aqui.', 'email');
    }
    // Both fields are read before the assignment, so that a refused one leaves the account as it
    // was.
    const [nome, telefone] = [body.text('nome'), body.optionalText('telefone')];
    Object.assign(account, { nome, telefone, updated_at: clock.timestamp() });
    return { data: profileOf(caller) };
  });

  // An account without a photo has null here, which sendFile answers with 404.
  api.guarded('GET /auth/me/foto', signedIn, ({ account }, _request, reply) => sendFile(reply, account.foto));

  api.guarded('PUT /auth/me/foto', signedIn, async (caller, request) => {
    // A file of more than 5 MB, another format or the wrong dimensions ends the request here or
    // below, before the former photo is replaced.
    const bytes = await readUploadedFile(request, 'foto', 5 * MB);
    const { width, height } = await inspectImage(bytes, 'webp');
    // Both limits are included: 512 × 512 and 1024 × 1024 pass, 500 × 500 and 512 × 600 don't.
    if (width !== height || width < 512 || width > 1024) {
      throw refusedValue('A foto deve ser quadrada, com 512 a 1024 pixels de lado.', 'foto');
    }
    caller.account.foto = { bytes, tipo: 'image/webp', updated_at: clock.timestamp() };
    return { data: profileOf(caller) };
  });

  api.guarded('DELETE /auth/me/foto', signedIn, (caller) => {
    caller.account.foto = null;
    return { data: profileOf(caller) };
  });

  api.guarded('GET /auth/me/password-requirements', signedIn, ({ account, portal }) => ({
    data: passwordRequirements(securityPolicyFor(data, portal, account)),
  }));

  api.guarded('PUT /auth/me/password', signedIn, ({ account, portal }, request) => {
    const body = new Body(request.body);
    // Passwords are read untrimmed, as spaces at either end are part of them.
    if (!isCorrectPassword(body.untrimmedText('senha_atual'), account.senha)) {
      throw refusedValue('A senha atual está incorreta.', 'senha_atual');
    }
    const password = body.untrimmedText('nova_senha');
    if (password !== body.value('confirmar_nova_senha')) {
      throw refusedValue('As senhas informadas não coincidem.', 'confirmar_nova_senha');
    }
    // Checked last before the change, against the policy of the current Portal; setPassword then
    // also ends the user's sessions, including this one.
    assertAllowedPassword(password, securityPolicyFor(data, portal, account));
    setPassword(service, account, password);
  });

  // Needs no session, as the token identifies the account. Looking at a link doesn't use it up, so
  // the same token still works for `/auth/definir-senha`.
  api.open('GET /auth/validar-token-senha', ({ query }) => {
    const account = findAccountByPasswordLink(service, query.token ?? '');
    return {
      data: {
        email: account.email,
        password_requirements: passwordRequirements(mainPortalPolicy(service, account)),
      },
    };
  });

  api.open('POST /auth/definir-senha', (request) => {
    const body = new Body(request.body);
    const account = findAccountByPasswordLink(service, body.untrimmedText('token'));
    const password = body.untrimmedText('nova_senha');
    // The policy is checked before setPassword, which invalidates the account's links. After a
    // password that is too short, the user can therefore try again with the same link.
    assertAllowedPassword(password, mainPortalPolicy(service, account));
    setPassword(service, account, password);
  });
}

const profileOf = ({ account, portal }: Caller): Profile => ({
  ...sessionUser(account, portal),
  telefone: account.telefone,
});

/** Security policy of the account's main Portal, as a user who opens a password link has no session yet. */
const mainPortalPolicy = ({ data }: Service, account: Account) =>
  securityPolicyFor(data, data.portals.get(account.vinculos[0]?.empresa_id ?? ''), account);

/**
 * Finds the account for both routes that work without a session. An unknown, used or expired token
 * gets the same refusal as a link whose account no longer exists, so the message doesn't tell
 * which it was.
 */
function findAccountByPasswordLink(service: Service, token: string): Account {
  const link = readOneTimeToken(service, 'DEFINIR_SENHA', token);
  const account = service.data.accounts.get(link?.usuario_id ?? '');
  if (!account) throw refusedValue('Este link expirou ou já foi utilizado. Solicite um novo.');
  return account;
}
