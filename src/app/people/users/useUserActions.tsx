/*
 * Bundles the changes to users with the state of the dialog from which they are made. Adding,
 * saving and inactivating run through `send`, which waits for the request, closes the dialog and
 * then shows the outcome. Activation asks for confirmation through `records` instead, and a
 * password link opens a dialog of its own that outlasts the page.
 */
import { useState } from 'react';
import { useNavigate } from 'react-router';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import {
  type PortalUser,
  passwordLink,
  portalUser,
  type UserLookup,
  type UserSave,
} from '../../../client/records/people/user';
import { responseData } from '../../../client/responses';
import { rejectIfSessionReplaced } from '../../../client/session/requestSession';
import { openPersistentDialog } from '../../core/layout/PersistentDialogs';
import { preventDuplicateCreation } from '../../core/saving/lostResponses/preventDuplicateCreation';
import { useBusyAction } from '../../core/saving/useBusyAction';
import { useRecordActions } from '../../core/saving/useRecordActions';
import { useSessionReload } from '../../core/session/access/useSessionReload';
import { useAuth } from '../../core/session/authContext';
import { createSuccessMessageFormatter } from '../../core/widgets/notices/actionName';
import { useIsMounted } from '../../core/widgets/useIsMounted';
import { type EditedUser, loadUser, loadUserForEditing, userFormValues } from './editor/editedUser';
import { lookUpUserByEmail } from './editor/userLookup';
import { PasswordLinkDialog } from './password/PasswordLinkDialog';
import { isBlockedOnPlatform } from './portalUser';

const SAVED = 'Usuário salvo com sucesso.';
const ACTIVATED = 'Usuário ativado neste portal.';

/** The dialog that is open over the list of users. */
export type UserDialogState =
  { to: 'add' | 'import' } | { to: 'edit'; edited: EditedUser } | { to: 'inactivate'; user: PortalUser };

/** Stores an empty phone number as null. */
const withNullForEmptyPhone = (values: UserSave): UserSave => ({
  ...values,
  telefone: values.telefone || null,
});

const postUser = (values: UserSave) => ApiClient.post('/usuarios', values);

/**
 * Looks for a user whom an earlier attempt may already have added. Only the status
 * 'ALREADY_LINKED' shows that; any other gives undefined.
 */
async function findAddedUser({ email }: UserSave): Promise<UserLookup | undefined> {
  const found = await lookUpUserByEmail(email);
  return found.status === 'ALREADY_LINKED' ? found : undefined;
}

/** Changes that administrators can make to the Portal's users, including themselves. */
export function useUserActions() {
  const records = useRecordActions({
    endpoint: '/usuarios',
    record: portalUser,
    // Applies the same conversion as the requests do, so that an empty phone number is null on
    // both sides.
    valuesOf: (user) => withNullForEmptyPhone(userFormValues(user)),
    readNow: ({ id }) => loadUser(id),
    changes: 'user',
  });
  // Created once and kept in the state. A new instance on each render would lose what the former
  // one knew of earlier attempts.
  const [add] = useState(() => preventDuplicateCreation<UserSave, unknown>(postUser, findAddedUser));
  const access = useSessionReload();
  const ownId = useAuth().session?.user.id;
  const linking = useBusyAction();
  const navigate = useNavigate();
  const isShown = useIsMounted();
  const [dialog, setDialogState] = useState<UserDialogState | null>(null);

  /** Closes the dialog, and returns to the page that linked to the editor, if any. */
  function closeDialog() {
    // when a late response arrives, another dialog or page may be open
    setDialogState((open) => (open === dialog ? null : open));
    // `dialog` is the one from the render in which the action started, not necessarily the one
    // open now. Without the check of `isShown`, a late response would pull the user away from
    // another page.
    if (dialog?.to === 'edit' && dialog.edited.returnTo && isShown()) navigate(dialog.edited.returnTo);
  }

  // If the request fails, the lines after the wait don't run, so the dialog stays open with its
  // input. `user` is absent when adding, as there is no record to track yet.
  async function send(request: Promise<unknown>, doneText: string, user?: PortalUser) {
    const named = createSuccessMessageFormatter();
    // Administrators can change their own record, which may alter their own access, so the session
    // code is told when the ids match.
    await records.trackChange(access.withSessionReload(request, user?.id === ownId), user ? [user] : []);
    closeDialog();
    access.showOutcome(named(doneText));
  }

  return {
    dialog,
    setDialog(next: UserDialogState | null) {
      // An editor that is still loading would otherwise replace the dialog chosen in the meantime.
      records.stopOpening();
      setDialogState(next);
    },
    closeDialog,
    // Loads the user afresh, as the row in the list may be outdated, and opens the editor only
    // when the data are there.
    edit: ({ id }: PortalUser) =>
      records.readAndOpen(
        id,
        () => loadUserForEditing(id),
        (edited) => setDialogState({ to: 'edit', edited }),
      ),

    add: (values: UserSave, isReturning: boolean) =>
      send(add(withNullForEmptyPhone(values)), isReturning && values.ativo ? ACTIVATED : SAVED),
    // The text speaks of activation only if the save switches the user from inactive to active.
    // Saving a user who was already active gives the ordinary message.
    save: (user: PortalUser, values: UserSave) =>
      send(
        records.put(user, withNullForEmptyPhone(values)),
        values.ativo && !user.portal_ativo ? ACTIVATED : SAVED,
        user,
      ),
    activate: (user: PortalUser) =>
      records.runAction([user], {
        send: () => ApiClient.patch(apiPath`/usuarios/${user.id}/status`, { ativo: true }),
        question: {
          title: 'Reativar usuário neste portal?',
          subject: user.nome,
          message: 'Este usuário voltará a entrar neste portal, com os perfis de acesso que ainda tem.',
          confirmText: 'Reativar',
          confirmColor: 'primary',
        },
        doneText: () => ACTIVATED,
      }),
    // Asks nothing itself, unlike `activate`, as the 'inactivate' dialog precedes it. The message
    // mentions a block on the platform, which this change doesn't lift.
    inactivate: (user: PortalUser) =>
      send(
        ApiClient.patch(apiPath`/usuarios/${user.id}/status`, { ativo: false }),
        `Usuário inativado neste portal.${isBlockedOnPlatform(user) ? ' O usuário permanece bloqueado.' : ''}`,
        user,
      ),

    isCreatingPasswordLink: linking.busy,
    createPasswordLink: (user: PortalUser) =>
      linking.run(async () => {
        // Rejects if another session has taken over during the request, so that the link isn't
        // shown to whoever signed in next.
        const { link } = await rejectIfSessionReplaced(
          responseData(ApiClient.post(apiPath`/usuarios/${user.id}/link-primeira-senha`), passwordLink),
        );
        // Drops the final slash of the base path so that it doesn't double the one at the start of
        // a link: '/portal/' and '/senha/x' give '/portal/senha/x' after the origin.
        const pages = window.location.origin + import.meta.env.BASE_URL.replace(/\/$/, '');
        // stays open if the user leaves the page, as earlier links are no longer valid
        openPersistentDialog((close) => (
          <PasswordLinkDialog user={user} url={pages + link} onClose={close} />
        ));
      }),
    // Neither closes a dialog nor reports success, as `PasswordResetDialog` does both once its
    // `onSave` resolves.
    resetPassword: (user: PortalUser, nova_senha: string) =>
      records.trackChange(ApiClient.patch(apiPath`/usuarios/${user.id}/senha`, { nova_senha })),
    confirmation: records.confirmation,
  };
}

export type UserActions = ReturnType<typeof useUserActions>;
