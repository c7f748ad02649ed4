/*
 * Finds out which execution to show, loads it and passes it on to ExecutionResult, as a page or
 * inside a dialog. The outer component settles the id and uses it as the key, so that no state
 * carries over from one execution to the next. The inner one runs the query and shows a loader or
 * a failure until structure and content are both there.
 */
import ArrowBackIcon from '@mui/icons-material/ArrowBack';
import CloseIcon from '@mui/icons-material/Close';
import { Button } from '@mui/material';
import { Link, useLocation, useParams, useSearchParams } from 'react-router';
import { usePortalWords } from '../../core/vocabulary/usePortalWords';
import { CenteredLoader } from '../../core/widgets/loading/CenteredLoader';
import { QueryFailure } from '../../core/widgets/loading/QueryFailure';
import { RefusedFiles } from '../../runner/media/RefusedFiles';
import { formatFailure } from '../../runner/saving/formatFailure';
import { ExecutionResult } from './ExecutionResult';
import { buildBackLink } from './head/buildBackLink';
import { useExecutionResult } from './useExecutionResult';

interface ExecutionResultPageProps {
  /** By default, the id in the page's address. */
  executionId?: string;
  /** Closes the dialog, if the result is shown in one. */
  onClose?: () => void;
}

/** Page at `/execucoes/:id`. Another id remounts it. */
export function ExecutionResultPage({ executionId, onClose }: ExecutionResultPageProps) {
  const { id = '' } = useParams();
  // An id passed as a prop wins over the one in the address, which may belong to the page behind a
  // dialog.
  const shownId = executionId ?? id;
  return <ExecutionResultLoader key={shownId} id={shownId} onClose={onClose} />;
}

function ExecutionResultLoader({ id, onClose }: { id: string; onClose?: () => void }) {
  const words = usePortalWords();
  // The router's state is null unless the navigation set one, hence the empty object passed on
  // below.
  const { state } = useLocation();
  const [parameters] = useSearchParams();
  const back = buildBackLink(id, state ?? {}, parameters, words);
  const { structure, content, ...result } = useExecutionResult(id);
  const { opening } = result;
  // Checked before the error, so that a failed reload doesn't take away a result that was already
  // loaded. The check also narrows the types for the spread.
  if (structure && content) {
    return <ExecutionResult result={{ ...result, structure, content }} back={back} onClose={onClose} />;
  }
  // In a dialog the close button is there even while loading; on the page the way back appears
  // only after a failure.
  return (
    <>
      {opening.isError ? (
        <QueryFailure
          query={opening}
          text={`Não foi possível carregar o resultado de ${words.execution}. ${formatFailure(opening.error)}`}
          sx={{ mb: 2 }}
        />
      ) : (
        <CenteredLoader message={`Carregando resultado de ${words.execution}...`} />
      )}
      {opening.isError && <RefusedFiles executionId={id} sx={{ mb: 2 }} />}
      {onClose ? (
        <Button startIcon={<CloseIcon />} onClick={onClose}>
          Fechar
        </Button>
      ) : (
        opening.isError && (
          <Button component={Link} to={back.path} variant="outlined" startIcon={<ArrowBackIcon />}>
            {/* a user who came by a link hasn't seen the list yet, so the button names it */}
            {back.path.split('?')[0] === '/execucoes' ? `Voltar para ${words.executions}` : back.label}
          </Button>
        )
      )}
    </>
  );
}
