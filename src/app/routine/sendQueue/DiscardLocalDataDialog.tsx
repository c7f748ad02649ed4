/*
 * Shows what would be lost and passes the decision to its parent, which owns the open state, the
 * deletion and the error text. The dialog never closes itself: closing and confirming both go
 * through callbacks. While cancellableWork is busy, the close button and both actions are locked,
 * and a notice about the wait gets the same object. The wording depends on two flags, for an
 * execution that exists only here and for a discard of files alone.
 */
import { Alert, AlertTitle, Button, DialogActions, DialogContent, Stack, Typography } from '@mui/material';
import { inflect, phrase } from '../../../text/words/agreement';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { BaseDialog } from '../../core/widgets/dialogs/BaseDialog';
import { DialogTitleWithClose } from '../../core/widgets/dialogs/DialogTitleWithClose';
import type { CancellableWork } from '../../core/widgets/loading/useCancellableWork';
import { WaitingForUploadNotice } from './WaitingForUploadNotice';

interface DiscardLocalDataDialogProps {
  /**
   * The content stays rendered while the dialog fades out, so the texts should keep their values
   * after this turns false.
   */
  open: boolean;
  words: PortalWords;
  executionLabel: string;
  /**
   * An empty name also drops the separator in front of it.
   */
  formName: string;
  /** Whether the execution exists only on this phone. */
  isOnlyHere: boolean;
  /** Whether only refused photos, files and signatures are discarded, and the execution stays open. */
  isOnlyFiles: boolean;
  /**
   * Its isBusy flag locks the dialog, and WaitingForUploadNotice receives the whole object.
   */
  cancellableWork: CancellableWork;
  /**
   * Shown above the buttons with the dialog still open; an empty string shows no alert.
   */
  error: string;
  onClose: () => void;
  /**
   * Called on a click only while open is true. The parent has to start the deletion and later set
   * open to false.
   */
  onConfirm: () => void;
}

/** Asks for confirmation before deleting data that exists only on this phone. */
export function DiscardLocalDataDialog(props: DiscardLocalDataDialogProps) {
  const { open, words, executionLabel, formName, isOnlyHere, isOnlyFiles } = props;
  const { cancellableWork, error, onClose, onConfirm } = props;
  // One flag drives the locked buttons, the spinner and the changed label, so they can't disagree.
  const pending = cancellableWork.isBusy;
  // The two flags are weighed differently in the two texts. The warning looks at isOnlyFiles
  // alone. The lower paragraph tests isOnlyHere first, so if both are true it says that the whole
  // execution will be deleted, and the sentence about unchanged answers appears only when
  // isOnlyHere is false and isOnlyFiles is true.
  return (
    <BaseDialog
      open={open}
      busy={pending}
      tellsOfWait
      onClose={onClose}
      fullWidth
      maxWidth="xs"
      data-testid="discard-local-cancelled-dialog"
    >
      <DialogTitleWithClose onClose={onClose} disabled={pending}>
        Descartar dados locais
      </DialogTitleWithClose>
      <DialogContent>
        <Stack spacing={2} useFlexGap>
          <Alert severity="warning">
            <AlertTitle sx={{ fontWeight: 700 }}>Esta ação é irreversível.</AlertTitle>
            {isOnlyFiles
              ? `As fotos e os anexos que o servidor recusou para ${phrase('esta', words.execution)}`
              : `As respostas e os anexos gravados apenas neste aparelho para ${phrase('esta', words.execution)}`}{' '}
            serão descartados permanentemente. Esta ação não pode ser desfeita.
          </Alert>
          <Typography>
            <strong>{executionLabel}</strong>
            {formName && ` · ${formName}`}
          </Typography>
          <Typography variant="body2" color="textSecondary">
            {isOnlyHere
              ? `${phrase('Esta', words.execution)} ainda não chegou ao servidor e será ${inflect('apagada', words.execution)} por inteiro.`
              : isOnlyFiles
                ? 'As respostas e os demais anexos não serão alterados.'
                : 'Apenas os dados locais desta pendência serão apagados. Nenhum registro ou histórico do servidor será alterado.'}
          </Typography>
          {error && <Alert severity="error">{error}</Alert>}
          <WaitingForUploadNotice cancellableWork={cancellableWork} />
        </Stack>
      </DialogContent>
      <DialogActions>
        <Button color="inherit" disabled={pending} onClick={onClose}>
          Voltar
        </Button>
        <Button
          variant="contained"
          color="error"
          loading={pending}
          loadingPosition="start"
          data-testid="confirm-discard-local-cancelled"
          // ignores clicks while the dialog fades out
          onClick={() => open && onConfirm()}
        >
          {pending ? 'Descartando...' : 'Confirmar descarte'}
        </Button>
      </DialogActions>
    </BaseDialog>
  );
}
