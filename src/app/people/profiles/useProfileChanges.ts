import { useState } from 'react';
import { dataOf } from '../../../client/answers';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import type { AccessProfile } from '../../../client/records/people/accessProfile';
import { useRecordChanges } from '../../core/grid/records/useRecordChanges';
import { useAccessChange } from '../../core/session/access/useAccessChange';
import type { ProfileValues } from './ProfileDialog';
import { changesOnto } from './permissions/permissionSelection';

async function putPermissions({ id, permissoes: before }: AccessProfile, chosen: string[]) {
  const profiles = await dataOf<AccessProfile[]>(ApiClient.get('/perfis', { params: { status: 'TODOS' } }));
  const now = profiles.find((profile) => profile.id === id)?.permissoes ?? before;
  return ApiClient.put(apiPath`/perfis/${id}/permissoes`, { permissoes: changesOnto(now, before, chosen) });
}

/** What can be done with profiles. Whoever changes what one grants may hold it, too. */
export function useProfileChanges() {
  const records = useRecordChanges<AccessProfile>({ endpoint: '/perfis', changes: 'profile' });
  const access = useAccessChange();
  /** The profile of which the permissions are open. */
  const [granting, setGranting] = useState<AccessProfile | null>(null);

  async function save(values: ProfileValues) {
    const profile = records.edited?.record;
    const request = profile
      ? ApiClient.put(apiPath`/perfis/${profile.id}`, values)
      : ApiClient.post('/perfis', values);
    await records.change(request);
    records.close();
  }

  async function grant(profile: AccessProfile, permissoes: string[]) {
    await records.change(access.follow(putPermissions(profile, permissoes)));
    setGranting(null);
    access.tellDone(`Permissões do perfil “${profile.nome}” atualizadas.`);
  }

  function switchOnOrOff(profile: AccessProfile, hasEdits: boolean) {
    const { id, nome, ativo } = profile;
    const message = ativo ? inactivationText(profile) : ACTIVATION_TEXT;
    records.act([profile], {
      send: () => access.follow(ApiClient.patch(apiPath`/perfis/${id}/status`, { ativo: !ativo })),
      question: {
        title: `${ativo ? 'Inativar' : 'Ativar'} perfil de acesso`,
        message: hasEdits ? `${message} O que você editou e não salvou será descartado.` : message,
      },
      onDone() {
        records.close();
        access.tellDone(`Perfil “${nome}” ${ativo ? 'inativado' : 'ativado'}.`);
      },
    });
  }

  return { ...records, save, granting, openPermissions: setGranting, grant, switchOnOrOff };
}

const ACTIVATION_TEXT =
  'Ativar perfil? As permissões deste perfil voltarão a ser aplicadas aos usuários que continuam vinculados a ele.';

function inactivationText({ usuarios_ativos_count: count }: AccessProfile): string {
  return count > 0
    ? `Este perfil está vinculado a ${count} usuário(s) ativo(s). Ao inativá-lo, esses usuários deixarão de receber as permissões concedidas por ele, e você também, se o tiver. Os vínculos serão preservados e voltarão a valer se o perfil for ativado novamente.`
    : 'Inativar perfil? O perfil deixará de conceder permissões e não poderá ser atribuído a novos usuários. Ele poderá ser ativado novamente.';
}
