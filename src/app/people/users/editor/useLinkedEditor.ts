import { skipToken, useQuery } from '@tanstack/react-query';
import { useEffect, useEffectEvent } from 'react';
import { useSearchParams } from 'react-router';
import { errorText } from '../../../../client/errors';
import { mayHaveBeenProcessed } from '../../../../client/mayHaveBeenProcessed';
import { cacheKeys } from '../../../core/cacheKeys';
import { waitForSentChanges } from '../../../core/saving/sentChanges';
import { showErrorNotice } from '../../../core/widgets/notices/notice';
import { type EditedUser, readEditedUser } from './editedUser';

/**
 * Other screens lead here to one person's editor: `?editar=<id>`, with `&retornar=equipes` for those who want to be led
 * back. The address asks for it until the editor has opened or the server has refused it: a lost line may come back, and
 * a server in trouble recover.
 * Until then the screen says why there is no editor, by the query that this returns.
 */
export function useLinkedEditor(mayOpen: boolean, open: (edited: EditedUser) => void) {
  const [address, changeAddress] = useSearchParams();
  const id = address.get('editar');
  const query = useQuery({
    queryKey: [...cacheKeys.users, 'editar', id],
    queryFn: mayOpen && id ? () => waitForSentChanges(id).then(() => readEditedUser(id)) : skipToken,
    // people are edited as they are now
    staleTime: 0,
    gcTime: 0,
  });
  const { data, error } = query;
  const isRefused = error !== null && !mayHaveBeenProcessed(error);

  const finish = useEffectEvent((edited?: EditedUser) => {
    const returnTo = address.get('retornar') === 'equipes' ? '/equipes' : undefined;
    if (edited) open({ ...edited, returnTo });
    else showErrorNotice(unopenedText(error));
    changeAddress({}, { replace: true });
  });
  useEffect(() => {
    if (mayOpen && (data || isRefused)) finish(data);
  }, [mayOpen, data, isRefused]);
  return query;
}

export const unopenedText = (failure: unknown) =>
  `Não foi possível abrir o cadastro deste usuário. ${errorText(failure)}`;
