import { Alert, type AlertColor } from '@mui/material';
import { type ReactNode, useState } from 'react';
import { phrase } from '../../../../text/words/agreement';
import { usePortalWords } from '../../../core/vocabulary/usePortalNomenclature';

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
  return (
    <>
      {isJustFinished && (
        <Notice severity="success" testId="execution-recent-alert">
          Registro de {execution} finalizado com sucesso. Este resumo foi liberado para o registro que você
          acabou de finalizar.
        </Notice>
      )}
      {phoneState && (
        <Notice severity={hasConflict ? 'error' : 'info'} testId="execution-local-progress">
          {phoneState}. O estado oficial será confirmado pelo servidor após a primeira resposta.
        </Notice>
      )}
      {hidesLinkedMedia && (
        <Notice severity="warning">
          Você não possui a permissão necessária para visualizar fotos e mídias vinculadas a{' '}
          {phrase('esta', execution)}.
        </Notice>
      )}
    </>
  );
}

interface NoticeProps {
  severity: AlertColor;
  testId?: string;
  children: ReactNode;
}

function Notice({ severity, testId, children }: NoticeProps) {
  const [isRead, setIsRead] = useState(false);
  if (isRead) return null;
  return (
    <Alert severity={severity} data-testid={testId} onClose={() => setIsRead(true)} sx={{ mb: 2 }}>
      {children}
    </Alert>
  );
}
