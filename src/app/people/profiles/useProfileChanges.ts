/*
 * Combines the generic record changes for /perfis with two operations of its own: saving a
 * profile's permissions and switching its active state. The granting state belongs to the
 * permissions dialog: openPermissions fills it from a fresh read, grant uses it as the base of the
 * merge, and closing sets it to null. Saving permissions must keep the order of reading, merging
 * and sending, since the merge needs the current permissions.
 */
import { useState } from 'react';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { type AccessProfile, accessProfile } from '../../../client/records/people/accessProfile';
import { responseData } from '../../../client/responses';
import { list } from '../../../text/data/schema';
import { wasCreatedFrom } from '../../core/saving/lostResponses/createOnce';
import { UnconfirmedSaves } from '../../core/saving/lostResponses/UnconfirmedSaves';
import { waitBeforeSending } from '../../core/saving/refetchBeforeSave';
import { useRecordChanges } from '../../core/saving/useRecordChanges';
import { useAccessChange } from '../../core/session/access/useAccessChange';
import type { ProfileValues } from './ProfileDialog';
import { changesOnto } from './permissions/permissionSelection';
import { inactivationText } from './profileHolders';

/**
 * Passed on as findMade. The match covers name, description and permissions of active profiles,
 * and the first one found is returned.
 */
async function findSameProfile(values: ProfileValues): Promise<AccessProfile | undefined> {
  const profiles = await responseData(ApiClient.get('/perfis'), list(accessProfile));
  return profiles.find((profile) => profile.ativo && wasCreatedFrom(madeFrom(profile), madeFrom(values)));
}

const madeFrom = ({ nome, descricao, permissoes = [] }: ProfileValues | AccessProfile) => ({
  nome,
  descricao,
  permissoes: permissoes.toSorted(),
});

type Grant = Pick<AccessProfile, 'permissoes'>;

/**
 * The argument order matters: the permissions as they are now, those the dialog was opened with,
 * and those the user chose. Comparing the last two shows what the user changed.
 */
const grantOnto = (now: Grant, before: Grant, chosen: Grant): Grant => ({
  permissoes: changesOnto(now.permissoes, before.permissoes, chosen.permissoes),
});

/** Changes to profiles. The session is reloaded, as the signed-in user may have the profile, too. */
export function useProfileChanges() {
  const records = useRecordChanges({
    endpoint: '/perfis',
    record: accessProfile,
    valuesOf: ({ nome, descricao }): ProfileValues => ({ nome, descricao }),
    findMade: findSameProfile,
    params: { status: 'TODOS' },
    changes: 'profile',
  });
  const access = useAccessChange();
  /** The profile whose permissions dialog is open, and its saves that got no response. */
  const [granting, setGranting] = useState<{ profile: AccessProfile; sent: UnconfirmedSaves<Grant> } | null>(
    null,
  );

  async function putPermissions({ profile, sent }: NonNullable<typeof granting>, chosen: Grant) {
    const now = await waitBeforeSending(records.readNow(profile));
    const { permissoes } = sent.mergeOnto(now, profile, chosen, grantOnto);
    // The first argument is the user's own choice, while the request carries the merged list.
    await sent.send(chosen, () => ApiClient.put(apiPath`/perfis/${profile.id}/permissoes`, { permissoes }));
  }

  // Does nothing without an open dialog. If the awaited change rejects, the lines below are
  // skipped, so the dialog stays open and no success text appears.
  async function grant(permissoes: string[]) {
    if (!granting) return;
    const { profile } = granting;
    await records.trackChange(access.withSessionReload(putPermissions(granting, { permissoes })), [profile]);
    setGranting((open) => (open === granting ? null : open));
    access.showOutcome(`Permissões do perfil “${profile.nome}” atualizadas.`);
  }

  function switchOnOrOff(profile: AccessProfile, hasEdits: boolean) {
    const { id, nome, ativo } = profile;
    const message = ativo ? inactivationText(profile) : ACTIVATION_TEXT;
    records.runAction([profile], {
      send: () => access.withSessionReload(ApiClient.patch(apiPath`/perfis/${id}/status`, { ativo: !ativo })),
      question: {
        title: `${ativo ? 'Inativar' : 'Ativar'} perfil de acesso`,
        subject: nome,
        message: hasEdits ? `${message} O que você editou e não salvou será descartado.` : message,
      },
      // Here ativo still holds the value from before the request, so true leads to “inativado”.
      onDone() {
        records.close();
        access.showOutcome(`Perfil “${nome}” ${ativo ? 'inativado' : 'ativado'}.`);
      },
    });
  }

  return {
    ...records,
    granting,
    // loads the profile again, as colleagues may have changed its permissions
    openPermissions: (listed: AccessProfile) =>
      records.readAndOpen(
        listed.id,
        () => records.readNow(listed),
        (profile) => setGranting({ profile, sent: new UnconfirmedSaves() }),
      ),
    // This also drops the tracker of unanswered saves, and the next opening starts with a new one.
    closePermissions: () => setGranting(null),
    grant,
    switchOnOrOff,
  };
}

/**
 * Can be declared below the hook because it is read only when switchOnOrOff runs, after the module
 * has loaded.
 */
const ACTIVATION_TEXT =
  'Ativar perfil? As permissões deste perfil voltarão a ser aplicadas aos usuários que continuam vinculados a ele.';
