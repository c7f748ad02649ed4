/*
 * Sends the changes to global users and holds the state of the dialog in which they are made. Most
 * changes take one path: the request's effect is written to the cached user, the change is
 * tracked, the dialog closes and the outcome is shown. Creating a user and resetting a password
 * take another, because their response is a temporary password that has to be displayed. The
 * actions build their requests from the identity passed to them, not from the open step.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import type { GlobalRole } from '../../../client/records/account';
import {
  type GlobalIdentity,
  type GlobalIdentityDetail,
  globalIdentity,
  globalStatusChange,
  type IdentityPortal,
  type TemporaryPassword,
  temporaryPassword,
} from '../../../client/records/people/globalIdentity';
import { optionalResponseData, responseData } from '../../../client/responses';
import { rejectIfUserChanged } from '../../../client/session/requestSession';
import { list } from '../../../text/data/schema';
import { openPersistentDialog } from '../../core/layout/PersistentDialogs';
import { preventDuplicateCreation } from '../../core/saving/lostResponses/preventDuplicateCreation';
import { useRecordActions } from '../../core/saving/useRecordActions';
import { useSessionReload } from '../../core/session/access/useSessionReload';
import { useAuth } from '../../core/session/authContext';
import { createSuccessMessageFormatter } from '../../core/widgets/notices/actionName';
import { showErrorNotice } from '../../core/widgets/notices/notice';
import { type EmailChange, normaliseEmail } from './dialogs/emailChange';
import { TemporaryPasswordDialog } from './dialogs/TemporaryPasswordDialog';
import { useUncopiedPasswordWarning } from './dialogs/useUncopiedPasswordWarning';
import { globalUserQuery } from './globalUserQuery';
import { describePlatformRole } from './identityTexts';

/**
 * An empty acessos_plataforma stands for a user without platform roles. The name and the e-mail
 * are trimmed by the create action, not by the form's type.
 */
export interface NewGlobalUser {
  nome: string;
  email: string;
  acessos_plataforma: GlobalRole[];
}

/** The change to a user for which a dialog is open. */
export type PendingGlobalUserChange =
  | { to: 'create' }
  | { to: 'block' | 'unblock' | 'changeEmail' | 'resetPassword'; identity: GlobalIdentity }
  | { to: 'changeRole'; identity: GlobalIdentity; role: GlobalRole }
  | { to: 'link'; identity: GlobalIdentityDetail }
  | { to: 'unlink'; identity: GlobalIdentity; portal: IdentityPortal };

const postGlobalUser = (identity: NewGlobalUser) =>
  responseData(ApiClient.post('/identidades-globais', identity), temporaryPassword);

/** Throws if an earlier request created the user, but its response with the password got lost. */
async function assertUserNotYetCreated({ email, acessos_plataforma }: NewGlobalUser): Promise<undefined> {
  // The search may return other users as well, so the exact comparison of the address below
  // decides.
  const params = { search: email };
  const found = await responseData(ApiClient.get('/identidades-globais', { params }), list(globalIdentity));
  // Only the requested address is lowercased, so the comparison counts on the server returning
  // addresses in lower case. Returning normally reports that the user doesn't exist yet.
  if (!found.some((identity) => identity.email === email.toLowerCase())) return;
  // The advice depends on the roles requested: a user with platform roles is pointed to the
  // password reset, one without to a link that a Portal can generate.
  throw new Error(
    `O usuário ${email} já foi criado, mas a senha temporária não chegou. ${
      acessos_plataforma.length > 0
        ? 'Abra-o na lista e use “Redefinir senha”.'
        : 'O Portal que o vincular poderá gerar um link de definição de senha.'
    }`,
  );
}

const globalUserPath = ({ id }: GlobalIdentity) => apiPath`/identidades-globais/${id}`;

/** Changes that platform owners can make to users, including themselves. */
export function useGlobalUserActions() {
  const userId = useAuth().session?.user.id;
  const { trackChange } = useRecordActions({
    endpoint: '/identidades-globais',
    record: globalIdentity,
    changes: 'identity',
  });
  // The lazy initializer keeps one wrapped function across renderings. Wrapping anew each time
  // would discard anything the wrapper remembers about an earlier attempt.
  const [create] = useState(() => preventDuplicateCreation(postGlobalUser, assertUserNotYetCreated));
  const access = useSessionReload();
  // Null when no dialog is open. An action keeps the step of the rendering in which it started,
  // and close compares by object identity, so even a second dialog for the same user counts as
  // another one.
  const [step, setStep] = useState<PendingGlobalUserChange | null>(null);
  // True from the sending of a password request until it settles, whether it succeeds or fails.
  const [isPasswordRequested, setPasswordRequested] = useState(false);
  useUncopiedPasswordWarning(isPasswordRequested);
  const queryClient = useQueryClient();
  /** Closes only its own dialog, as another one may be open when the response arrives. */
  const close = () => setStep((open) => (open === step ? null : open));

  /** After the request, applies `made` to the cached user, as reloading may be slow or fail. */
  async function send<Result>(
    { id }: GlobalIdentity,
    request: Promise<Result>,
    doneText: (result: Result) => string,
    made: (now: GlobalIdentityDetail) => Partial<GlobalIdentityDetail> = () => ({}),
  ) {
    const named = createSuccessMessageFormatter();
    const shown = request.then((result) => {
      // This is part of the tracked promise, so the cached user changes as soon as the response
      // arrives. For a user who isn't cached the updater returns undefined, and TanStack Query
      // then stores nothing.
      queryClient.setQueryData(globalUserQuery(id).queryKey, (now) => now && { ...now, ...made(now) });
      return result;
    });
    // The flag is true when owners change their own account, as their session may then no longer
    // match it. If this promise rejects, the lines below are skipped: the dialog stays open and no
    // success is announced.
    const result = await trackChange(access.withSessionReload(shown, id === userId));
    close();
    access.showOutcome(named(doneText(result)));
  }

  /** Shows the password without waiting for the list to reload. The server sends it only once. */
  async function showNewPassword(request: Promise<TemporaryPassword>, isNew: boolean) {
    setPasswordRequested(true);
    // The password is displayed inside the promise that is handed to trackChange, hence before the
    // tracking can end. If the promise rejects, no password dialog opens, but the flag is still
    // cleared.
    const told = rejectIfUserChanged(request)
      .then((password) => {
        // Closes the form's dialog. The close in the callback below hides this one and belongs to
        // the password dialog.
        close();
        openPersistentDialog((close) => (
          <TemporaryPasswordDialog password={password} isNew={isNew} onClose={close} />
        ));
      })
      .finally(() => setPasswordRequested(false));
    await trackChange(told);
  }

  return {
    step,
    openDialog: setStep,
    cancel: close,
    create: ({ nome, email, acessos_plataforma }: NewGlobalUser) =>
      showNewPassword(create({ nome: nome.trim(), email: email.trim(), acessos_plataforma }), true),
    // Unlike create, this request isn't wrapped against duplicates: a repeated call sends another
    // reset.
    resetPassword: (identity: GlobalIdentity) =>
      showNewPassword(
        responseData(ApiClient.post(`${globalUserPath(identity)}/redefinir-senha`), temporaryPassword),
        false,
      ),

    // The trimmed reason goes both to the server and into the cached user, so the two agree.
    // Without a result the message leaves out the number of revoked session tokens.
    block: (identity: GlobalIdentity, motivo: string, confirmacao: string) =>
      send(
        identity,
        optionalResponseData(
          ApiClient.patch(`${globalUserPath(identity)}/status-global`, {
            ativo: false,
            motivo: motivo.trim(),
            confirmacao: confirmacao.trim(),
          }),
          globalStatusChange,
        ),
        (result) =>
          `Usuário bloqueado na plataforma.${result ? ` ${result.tokens_revogados} token(s) de sessão revogado(s).` : ''}`,
        () => ({ ativo: false, bloqueio_motivo: motivo.trim() }),
      ),
    // The reason is optional here: a blank one is sent as undefined instead of an empty string.
    unblock: (identity: GlobalIdentity, motivo: string) =>
      send(
        identity,
        ApiClient.patch(`${globalUserPath(identity)}/status-global`, {
          ativo: true,
          motivo: motivo.trim() || undefined,
        }),
        () => 'Usuário desbloqueado na plataforma.',
        () => ({ ativo: true }),
      ),

    /** Prevents owners from removing their own owner role. */
    openRoleDialog(identity: GlobalIdentity, role: GlobalRole) {
      // Only this combination is refused. Owners can still remove their other roles, and the owner
      // role of somebody else.
      const isOwnRemoval = identity.id === userId && identity.papeis_globais.includes(role);
      if (isOwnRemoval && role === 'PROPRIETARIO') {
        showErrorNotice('Você não pode remover seu próprio acesso de Proprietário.');
      } else setStep({ to: 'changeRole', identity, role });
    },
    changeRole(identity: GlobalIdentity, role: GlobalRole) {
      // The identity passed in decides the direction: a role it holds is removed with DELETE,
      // another is granted with PUT. The message and the cache update use the same value, so they
      // can't disagree with the request.
      const isHeld = identity.papeis_globais.includes(role);
      const path = globalUserPath(identity) + apiPath`/acessos-plataforma/${role}`;
      return send(
        identity,
        isHeld ? ApiClient.delete(path) : ApiClient.put(path),
        () => `Acesso de ${describePlatformRole(role).label} ${isHeld ? 'removido' : 'concedido'}.`,
        ({ papeis_globais }) => {
          // Filtering before adding keeps a granted role from appearing twice. If the cached user
          // already has PROPRIETARIO, granting it takes it out and appends it once.
          const others = papeis_globais.filter((other) => other !== role);
          return { papeis_globais: isHeld ? others : [...others, role] };
        },
      );
    },
    // The request carries the form's values along with the previous address, while the cached user
    // gets the new address in its normalised form.
    changeEmail: (identity: GlobalIdentity, values: EmailChange, email_anterior: string) =>
      send(
        identity,
        ApiClient.patch(`${globalUserPath(identity)}/email`, {
          ...values,
          email_anterior,
        }),
        () => 'E-mail global alterado em todos os Portais vinculados.',
        () => ({ email: normaliseEmail(values.email) }),
      ),

    // Leaves the cached user as it is, since no update is passed to send; the new link shows once
    // the user is loaded again.
    link: (identity: GlobalIdentity, empresa_id: string) =>
      send(
        identity,
        ApiClient.post(apiPath`/plataforma/suportes/${identity.id}/portais`, { empresa_id }),
        () => 'Portal vinculado ao usuário de Suporte.',
      ),
    // The Portal's id is enough to take the link out of the cached user, so it disappears without
    // a reload.
    unlink: (identity: GlobalIdentity, { empresa_id }: IdentityPortal) =>
      send(
        identity,
        ApiClient.delete(apiPath`/plataforma/suportes/${identity.id}/portais/${empresa_id}`),
        () => 'Vínculo administrativo de Portal removido.',
        ({ portais }) => ({ portais: portais.filter((link) => link.empresa_id !== empresa_id) }),
      ),
  };
}

export type GlobalUserActions = ReturnType<typeof useGlobalUserActions>;
