/*
 * Takes the target's id from the route, loads the target and chooses between three views: the
 * details as soon as there is data, a loader before the first result, and the failure with a way
 * back to the list. The failure element is built once for two places, so a failed refetch is
 * reported above the details instead of replacing them.
 */
import { Button } from '@mui/material';
import { useParams } from 'react-router';
import { errorText } from '../../../client/errors';
import { phrase } from '../../../text/words/agreement';
import { useReturnToList } from '../../core/routes/addresses/useReturnToList';
import { usePortalWords } from '../../core/vocabulary/usePortalWords';
import { CenteredLoader } from '../../core/widgets/loading/CenteredLoader';
import { QueryFailure } from '../../core/widgets/loading/QueryFailure';
import { TargetDetails } from './TargetDetails';
import { useTargetDetails } from './useTargetDetails';

/** Details of a target, with executions, attachments and history. */
export function TargetDetailPage() {
  const { id = '' } = useParams();
  const words = usePortalWords();
  const { query, isUnreachable, isOffline } = useTargetDetails(id, words.Target);
  const leave = useReturnToList('/alvos');
  const failure = (
    <QueryFailure
      query={query}
      text={`Não foi possível carregar ${phrase('a', words.target)}. ${errorText(query.error)}`}
      sx={{ mb: 2 }}
    />
  );
  // The key makes React mount new details for another id, so local state doesn't pass from one
  // target to the next.
  if (query.data) {
    return (
      <>
        {/* shows why the latest data couldn't be loaded: the target may have been removed */}
        {!isUnreachable && failure}
        <TargetDetails key={id} target={query.data} {...{ words, isOffline }} onLeave={leave} />
      </>
    );
  }
  if (!query.isError) return <CenteredLoader message={`Carregando ${words.target}...`} />;
  return (
    <>
      {failure}
      <Button onClick={leave}>Voltar para {words.targets}</Button>
    </>
  );
}
