/*
 * Edits access profiles: it builds on the shared record actions for the /perfis endpoint and adds
 * saving permissions and switching a profile on or off. Opening the permissions dialog stores a
 * freshly read profile together with its own tracker of unconfirmed saves. Granting then reads the
 * profile once more, merges the user's choice onto it and sends the result. Both kinds of change
 * run inside withSessionReload, and their success messages go through the same access object.
 */
import { useState } from 'react';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { type AccessProfile, accessProfile } from '../../../client/records/people/accessProfile';
import { responseData } from '../../../client/responses';
import { list } from '../../../text/data/schema';
import { wasRecordCreatedWithValues } from '../../core/saving/lostResponses/preventDuplicateCreation';
import { UnconfirmedSaves } from '../../core/saving/lostResponses/UnconfirmedSaves';
import { waitForDataBeforeSave } from '../../core/saving/refetchBeforeSave';
import { useRecordActions } from '../../core/saving/useRecordActions';
import { useSessionReload } from '../../core/session/access/useSessionReload';
import type { ProfileValues } from './ProfileDialog';
import { mergePermissions } from './permissions/permissionSelection';
import { profileInactivationText } from './profileInactivationText';

/**
 * Looks for an active profile with the same name, description and permissions as the submitted
 * values, and returns undefined if there is none. Inactive profiles don't count as a match.
 */
async function findCreatedProfile(values: ProfileValues): Promise<AccessProfile | undefined> {
  const profiles = await responseData(ApiClient.get('/perfis'), list(accessProfile));
  return profiles.find(
    (profile) =>
      profile.ativo && wasRecordCreatedWithValues(toComparableProfile(profile), toComparableProfile(values)),
  );
}

/**
 * Sorts a copy of the permissions, so ['b', 'a'] and ['a', 'b'] compare alike. A missing list
 * counts as empty.
 */
const toComparableProfile = ({ nome, descricao, permissoes = [] }: ProfileValues | AccessProfile) => ({
  nome,
  descricao,
  permissoes: permissoes.toSorted(),
});

type ProfilePermissions = Pick<AccessProfile, 'permissoes'>;

const mergeProfilePermissions = (
  now: ProfilePermissions,
  before: ProfilePermissions,
  chosen: ProfilePermissions,
): ProfilePermissions => ({
  permissoes: mergePermissions(now.permissoes, before.permissoes, chosen.permissoes),
});

/** Edits profiles. Reloads the session afterwards, as the signed-in user may have the changed profile. */
export function useProfileActions() {
  const records = useRecordActions({
    endpoint: '/perfis',
    record: accessProfile,
    // Permissions are left out because putPermissions saves them through an endpoint of their own.
    valuesOf: ({ nome, descricao }): ProfileValues => ({ nome, descricao }),
    findMade: findCreatedProfile,
    params: { status: 'TODOS' },
    changes: 'profile',
  });
  const access = useSessionReload();
  /** The profile whose permissions dialog is open, and its saves that got no response. */
  const [permissionsDialog, setPermissionsDialog] = useState<{
    profile: AccessProfile;
    sent: UnconfirmedSaves<ProfilePermissions>;
  } | null>(null);

  async function putPermissions(
    { profile, sent }: NonNullable<typeof permissionsDialog>,
    chosen: ProfilePermissions,
  ) {
    // The merge needs the permissions as they are now. With the copy from when the dialog opened,
    // the PUT could undo what a colleague has changed since.
    const now = await waitForDataBeforeSave(records.readNow(profile));
    const { permissoes } = sent.mergeOnto(now, profile, chosen, mergeProfilePermissions);
    await sent.sendSaveRequest(chosen, () =>
      ApiClient.put(apiPath`/perfis/${profile.id}/permissoes`, { permissoes }),
    );
  }

  async function grant(permissoes: string[]) {
    if (!permissionsDialog) return;
    const { profile } = permissionsDialog;
    await records.trackChange(access.withSessionReload(putPermissions(permissionsDialog, { permissoes })), [
      profile,
    ]);
    // The user may have closed this dialog and opened another one during the request. Comparing
    // the state object closes just the dialog that was saved.
    setPermissionsDialog((open) => (open === permissionsDialog ? null : open));
    access.showOutcome(`Permissões do perfil “${profile.nome}” atualizadas.`);
  }

  function toggleActive(profile: AccessProfile, hasEdits: boolean) {
    const { id, nome, ativo } = profile;
    // The state at the time of the click decides both text and request: an active profile gets the
    // inactivation text and is sent ativo: false.
    const message = ativo ? profileInactivationText(profile) : ACTIVATION_TEXT;
    records.runAction([profile], {
      send: () => access.withSessionReload(ApiClient.patch(apiPath`/perfis/${id}/status`, { ativo: !ativo })),
      question: {
        title: `${ativo ? 'Inativar' : 'Ativar'} perfil de acesso`,
        subject: nome,
        message: hasEdits ? `${message} O que você editou e não salvou será descartado.` : message,
      },
      onDone() {
        records.close();
        access.showOutcome(`Perfil “${nome}” ${ativo ? 'inativado' : 'ativado'}.`);
      },
    });
  }

  return {
    ...records,
    permissionsDialog,
    // loads the profile again, as colleagues may have changed its permissions
    openPermissions: (listed: AccessProfile) =>
      records.readAndOpen(
        listed.id,
        () => records.readNow(listed),
        (profile) => setPermissionsDialog({ profile, sent: new UnconfirmedSaves() }),
      ),
    closePermissions: () => setPermissionsDialog(null),
    grant,
    toggleActive,
  };
}

const ACTIVATION_TEXT =
  'Ativar perfil? As permissões deste perfil voltarão a ser aplicadas aos usuários que continuam vinculados a ele.';
