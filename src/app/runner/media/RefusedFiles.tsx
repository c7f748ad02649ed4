/*
 * Warns about refused files of one execution and lets the worker retry or discard them.
 * `useUnsentEvidence` supplies the refused items and the refusal, a filter drops those that the
 * screen shows elsewhere, and the rest determine the names, reasons and previews. Retrying goes
 * through the evidence queue, while discarding first needs a confirmation in the dialog.
 */
import { Alert, type AlertProps, Box, Button, Typography } from '@mui/material';
import { useState } from 'react';
import { removeEvidence, waitingEvidence } from '../../../offline/evidence/evidenceQueue';
import type { EvidenceQueueItem } from '../../../offline/evidence/evidenceRecords';
import { countFilesByType } from '../../../offline/unsentCounts';
import { phrase } from '../../../text/words/agreement';
import { formatUnsentWork } from '../../core/session/leaving/formatUnsentWork';
import { usePortalWords } from '../../core/vocabulary/usePortalWords';
import { ConfirmDialog } from '../../core/widgets/dialogs/ConfirmDialog';
import { useQueuedPhotoPreview } from '../question/media/photos/useQueuedPhotoPreview';
import { useUnsentEvidence } from './useUnsentEvidence';

interface RefusedFilesProps extends Pick<AlertProps, 'sx'> {
  executionId: string;
  /** Ids of the questions on the screen, which show their refused photos and files themselves. */
  shownQuestions?: ReadonlySet<string>;
  /** Whether the screen already says that the execution ended before these files arrived. */
  isEndTold?: boolean;
}

/** Lists files that the server refused and that no question shows, with buttons to retry or discard them. */
export function RefusedFiles({ executionId, shownQuestions, isEndTold = false, sx }: RefusedFilesProps) {
  const words = usePortalWords();
  const { refused, refusal, online } = useUnsentEvidence(executionId);
  const [isAsking, setIsAsking] = useState(false);
  const isOver = refusal?.isOver === true;
  // Files of questions off the screen are listed in any case, and so is everything if
  // `shownQuestions` is missing. For a question on the screen, a refused photo is listed only if
  // the execution is over and `isEndTold` is false; a signature needs only the latter.
  const isListed = ({ question, type }: EvidenceQueueItem) =>
    !shownQuestions?.has(question) || (!isEndTold && (isOver || type === 'ASSINATURA'));
  const items = refused.filter(isListed);
  // This return has to stay below the hooks, which React must call in the same order on each
  // render.
  if (!refusal || items.length === 0) return null;
  const names = formatUnsentWork(countFilesByType(items), words);

  // a file without its own reason was refused because the whole execution was
  const reasons = new Set(items.map((item) => item.refused?.sentence ?? refusal.sentence));

  // Once the execution is over, its evidence is discarded by execution id. Otherwise only the
  // listed items are removed, one after the other, so files that a question shows itself stay. The
  // dialog closes after the removal has finished.
  async function discard() {
    if (isOver) await waitingEvidence.discardEvidence(executionId);
    else for (const item of items) await removeEvidence(item);
    setIsAsking(false);
  }

  // Reasons are kept in a set, so three files refused with the same sentence show it once.
  // Retrying is offered only while online and if the execution isn't over.
  return (
    <Alert severity="warning" data-testid="refused-files" sx={sx}>
      <Typography variant="body2">
        O servidor não recebeu {names} {phrase('desta', words.execution)}: {[...reasons].join(' ')}
      </Typography>
      <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 1, my: 1 }}>
        {items.map((item) => (
          <RefusedFilePreview key={item.key} item={item} />
        ))}
      </Box>
      <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 1 }}>
        {!isOver && online && (
          <Button
            color="inherit"
            variant="outlined"
            loading={items.some(({ isSending }) => isSending)}
            onClick={() => waitingEvidence.retry(executionId)}
          >
            Tentar novamente
          </Button>
        )}
        <Button color="error" variant="outlined" onClick={() => setIsAsking(true)}>
          Descartar dados locais
        </Button>
      </Box>
      <ConfirmDialog
        open={isAsking}
        title="Descartar dados locais"
        message={`O que só existe neste aparelho será apagado: ${names}. Esta ação não pode ser desfeita.`}
        cancelText="Voltar"
        confirmText="Confirmar descarte"
        onCancel={() => setIsAsking(false)}
        onConfirm={discard}
      />
    </Alert>
  );
}

/**
 * Has no text for 'ARQUIVO', as the preview returns before the lookup for that type.
 */
const IMAGE_ALT = { FOTO: 'Foto que não foi enviada', ASSINATURA: 'Assinatura que não foi enviada' };

function RefusedFilePreview({ item: { key, type, name } }: { item: EvidenceQueueItem }) {
  // A hook can't be skipped, so a plain file passes undefined instead of its key.
  const url = useQueuedPhotoPreview(type === 'ARQUIVO' ? undefined : key);
  if (type === 'ARQUIVO') return <Typography variant="body2">{name}</Typography>;
  // The box keeps its 96 pixels while there is no URL, so the layout doesn't jump when the image
  // appears. In `sx`, a height of 1 means 100%.
  return (
    <Box sx={{ height: 96, minWidth: 96, '& img': { height: 1, borderRadius: 1, bgcolor: 'common.white' } }}>
      {url && <img src={url} alt={IMAGE_ALT[type]} />}
    </Box>
  );
}
