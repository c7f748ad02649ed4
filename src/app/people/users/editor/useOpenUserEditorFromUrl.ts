import { skipToken, useQuery } from '@tanstack/react-query';
import { useEffect, useEffectEvent } from 'react';
import { useSearchParams } from 'react-router';
import { errorText } from '../../../../client/errors';
import { mayRequestHaveSucceeded } from '../../../../client/mayRequestHaveSucceeded';
import { cacheKeys } from '../../../core/cacheKeys';
import { waitForSentChanges } from '../../../core/saving/sentChanges';
import { showErrorNotice } from '../../../core/widgets/notices/notice';
import { type EditedUser, loadUserForEditing } from './editedUser';

/**
 * Opens the user editor for links with `?editar=<id>`. With `&retornar=equipes`, closing it leads back to the teams
 * page.
 * After a network or server error, the parameters stay in the URL, as a retry may succeed. The page shows the error
 * from the returned query.
 */
export function useOpenUserEditorFromUrl(mayOpen: boolean, open: (edited: EditedUser) => void) {
  const [address, changeAddress] = useSearchParams();
  const id = address.get('editar');
  const query = useQuery({
    queryKey: [...cacheKeys.users, 'editar', id],
    queryFn: mayOpen && id ? () => waitForSentChanges(id).then(() => loadUserForEditing(id)) : skipToken,
    // always loads the latest data, as edits build on it
    staleTime: 0,
    gcTime: 0,
  });
  const { data, error } = query;
  const isRefused = error !== null && !mayRequestHaveSucceeded(error);

  const finish = useEffectEvent((edited?: EditedUser) => {
    const returnTo = address.get('retornar') === 'equipes' ? '/equipes' : undefined;
    if (edited) open({ ...edited, returnTo });
    else showErrorNotice(userEditorErrorText(error));
    changeAddress({}, { replace: true });
  });
  useEffect(() => {
    if (mayOpen && (data || isRefused)) finish(data);
  }, [mayOpen, data, isRefused]);
  return query;
}

export const userEditorErrorText = (failure: unknown) =>
  `Não foi possível abrir o cadastro deste usuário. ${errorText(failure)}`;
