import { Alert } from '@mui/material';
import { useState } from 'react';
import { phrase } from '../../../../text/words/agreement';
import { usePortalWords } from '../../../core/vocabulary/usePortalWords';

interface ResultNoticesProps {
  /** By whoever looks at it. */
  isJustFinished: boolean;
  /** How far this phone is with what the server doesn't know of yet. */
  phoneState: string | null;
  hasConflict: boolean;
  /** A link led to a photo that this person may not see. */
  hidesLinkedMedia: boolean;
}

/** What has to be said before the result itself. */
export function ResultNotices(props: ResultNoticesProps) {
  const { isJustFinished, phoneState, hasConflict, hidesLinkedMedia } = props;
  const { execution } = usePortalWords();
  const [isMissingMediaRead, setIsMissingMediaRead] = useState(false);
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
      {hidesLinkedMedia && !isMissingMediaRead && (
        <Alert severity="warning" onClose={() => setIsMissingMediaRead(true)} sx={{ mb: 2 }}>
          Você não possui a permissão necessária para visualizar fotos e mídias vinculadas a{' '}
          {phrase('esta', execution)}.
        </Alert>
      )}
    </>
  );
}
