/*
 * Supplies the data and the batch requests for linking users to a profile. One hook loads a paged,
 * filterable list in one of two views and manages row selection, and the other sends the changes.
 * Both the page of linked users and the assignment dialog use the two together with the same
 * profile id. The signed-in user's own row can't be selected, and a server refusal for the same
 * reason gets its own text.
 */
import { useState } from 'react';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import {
  type ProfileUser,
  type ProfileUsersView,
  profileBatchResult,
  profileOfUserList,
  profileUser,
} from '../../../../client/records/people/accessProfile';
import { optionalResponseData } from '../../../../client/responses';
import { cacheKeys } from '../../../core/cacheKeys';
import { createTextColumn } from '../../../core/grid/columns/gridColumns';
import { useGridFilters } from '../../../core/grid/filters/useGridFilters';
import { useServerPagedList } from '../../../core/grid/lists/useServerPagedList';
import { useRowSelection } from '../../../core/grid/table/useRowSelection';
import { IdempotencyKeys } from '../../../core/saving/lostResponses/IdempotencyKeys';
import { useRecordActions } from '../../../core/saving/useRecordActions';
import { useAuth } from '../../../core/session/authContext';

/**
 * Shown when the server refuses the request, while OWN_ROW explains the refusal on the row itself.
 */
const OWN_PROFILES = 'Você não pode alterar seus próprios perfis de acesso.';
const OWN_ROW = 'Você não pode alterar seus próprios perfis';

export const PROFILE_USER_COLUMNS = [
  createTextColumn('nome', 'Nome', 220),
  createTextColumn('email', 'E-mail', 240),
  createTextColumn('codigo', 'Código', 130),
];

/** Lists users who have the profile or who could get it, as `visao` says, with a selection. */
export function useProfileUsers(profileId: string, visao: ProfileUsersView) {
  const user = useAuth().session?.user;
  const filters = useGridFilters({}, { searchParam: 'search' });
  // The query key includes the view, the user and the company, so linked and available users, or
  // the lists of two sessions, don't share a cache entry.
  const list = useServerPagedList({
    endpoint: apiPath`/perfis/${profileId}/usuarios`,
    row: profileUser,
    beside: profileOfUserList,
    queryKey: [...cacheKeys.profiles, profileId, 'usuarios', visao, user?.id, user?.empresa_id],
    filters: { ...filters, params: { ...filters.params, visao } },
    pageSizes: [10, 25, 50, 100],
  });
  const selection = useRowSelection<ProfileUser>({
    labelOf: ({ nome }) => `Selecionar ${nome}`,
    pageLabel: 'Selecionar todos da página',
    // Null means that the row may be selected. Without a session, user is undefined and no row is
    // refused.
    refusalOf: ({ id }) => (id === user?.id ? OWN_ROW : null),
    view: list.view,
  });
  return { filters, list: { ...list, pagerWords: { sizes: 'Linhas por página:' } }, selection };
}

/** Assigns a profile to several users at once, or removes it. */
export function useProfileAssignment(profileId: string) {
  const records = useRecordActions({
    endpoint: '/perfis',
    record: profileUser,
    changes: 'profile',
    refusals: {
      SELF_PROFILE_ASSIGNMENT_DENIED: OWN_PROFILES,
      LAST_PORTAL_ADMIN: 'Não é possível remover o último Administrador do Portal.',
    },
  });
  // The initializer runs once, so the same instance survives re-renders and can recognise a
  // repeated request.
  const [requests] = useState(() => new IdempotencyKeys());
  /** Returns how many users were changed, or the number of `users` if the server doesn't say. */
  function send(step: 'vincular' | 'desvincular', users: { id: string }[]): Promise<number> {
    // For profile 7 and the step vincular, this gives /perfis/7/usuarios/vincular-lote.
    const path = `${apiPath`/perfis/${profileId}/usuarios`}/${step}-lote`;
    const usuario_ids = users.map(({ id }) => id);
    // The path and the user ids together identify the request, so linking and unlinking the same
    // users are told apart.
    return requests.sendWithKey({ path, usuario_ids }, async (_key, isRepeated) => {
      const changed = (await optionalResponseData(ApiClient.post(path, { usuario_ids }), profileBatchResult))
        ?.alterados;
      // if a retry changes nothing, the first request has succeeded, and only its response got lost
      const isDone = changed === undefined || (changed === 0 && isRepeated);
      // With three users, a missing count gives 3, and so does a count of 0 on a repeat. A count
      // of 0 on the first attempt stays 0, and a count of 2 stays 2.
      return isDone ? users.length : changed;
    });
  }
  return {
    ...records,
    // Linking starts without a question, whereas unlinking takes permissions away and asks first.
    link: (users: ProfileUser[]) =>
      records.runAction(users, {
        send: () => send('vincular', users),
        doneText: (count) => `${count} usuário(s) vinculado(s) com sucesso.`,
      }),
    unlink: (profileName: string, users: ProfileUser[], onDone: () => void) =>
      records.runAction(users, {
        send: () => send('desvincular', users),
        question: {
          title: 'Confirmar desvínculo',
          subject: users.length === 1 ? users[0]?.nome : undefined,
          message: unlinkConfirmationText(profileName, users),
          confirmText: 'Desvincular',
        },
        doneText: (count) => `${count} usuário(s) desvinculado(s) com sucesso.`,
        onDone,
      }),
  };
}

function unlinkConfirmationText(profileName: string, users: ProfileUser[]): string {
  // The default keeps destructuring from throwing on an empty array.
  const [{ nome } = { nome: '' }, ...others] = users;
  // One user is named, as in “o usuário Ana”, while three become “3 usuários selecionados”.
  const people = others.length > 0 ? `${users.length} usuários selecionados` : `o usuário ${nome}`;
  return `Tem certeza de que deseja desvincular ${people} do perfil ${profileName}? As permissões que vêm dele deixam de valer imediatamente.`;
}
