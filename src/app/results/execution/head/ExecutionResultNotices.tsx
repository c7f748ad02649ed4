import { Alert } from '@mui/material';
import { useState } from 'react';
import { phrase } from '../../../../text/words/agreement';
import { usePortalWords } from '../../../core/vocabulary/usePortalWords';

interface ExecutionResultNoticesProps {
  /** Whether this user has just finished the execution. */
  isJustFinished: boolean;
  /** State of the execution on this phone, if the server doesn't know it yet. */
  phoneState: string | null;
  hasConflict: boolean;
  /** Whether a link led to media that the user may not see. */
  hidesLinkedMedia: boolean;
}

export function ExecutionResultNotices(props: ExecutionResultNoticesProps) {
  const { isJustFinished, phoneState, hasConflict, hidesLinkedMedia } = props;
  const { execution } = usePortalWords();
  const [isMediaNoticeClosed, setIsMediaNoticeClosed] = useState(false);
  return (
    <>
      {isJustFinished && (
        <Alert severity="success" data-testid="execution-recent-alert" sx={{ mb: 2 }}>
          Registro de {execution} finalizado com sucesso. Este resumo foi liberado para o registro que você
          acabou de finalizar.
        </Alert>
      )}
      {phoneState && (
        <Alert
          severity={hasConflict ? 'error' : 'info'}
          data-testid="execution-local-progress"
          sx={{ mb: 2 }}
        >
          {phoneState}. O estado oficial será confirmado pelo servidor após a primeira resposta.
        </Alert>
      )}
      {hidesLinkedMedia && !isMediaNoticeClosed && (
        <Alert severity="warning" onClose={() => setIsMediaNoticeClosed(true)} sx={{ mb: 2 }}>
          Você não possui a permissão necessária para visualizar fotos e mídias vinculadas a{' '}
          {phrase('esta', execution)}.
        </Alert>
      )}
    </>
  );
}
