import { Alert, Button, DialogActions, DialogContent, Stack, Typography } from '@mui/material';
import { useState } from 'react';
import { useProtectedExit } from '../../../core/exit/useProtectedExit';
import { useBusyAction } from '../../../core/saving/useBusyAction';
import { BaseDialog } from '../../../core/widgets/dialogs/BaseDialog';
import { DialogTitleWithClose } from '../../../core/widgets/dialogs/DialogTitleWithClose';
import { useIsMounted } from '../../../core/widgets/useIsMounted';
import { PhotoCropper } from './PhotoCropper';
import { buildProfilePhotoFile, type CropArea } from './profilePhoto';

interface PhotoCropDialogProps {
  sourceUrl: string;
  onClose: () => void;
  /** Uploads the photo. The dialog is busy until the promise resolves, and then closes. */
  onSave: (photo: File) => Promise<void>;
}

/** Lets the user crop a picture to the square that becomes the profile photo. */
export function PhotoCropDialog({ sourceUrl, onClose, onSave }: PhotoCropDialogProps) {
  const [area, setArea] = useState<CropArea | null>(null);
  const [error, setError] = useState('');
  const { busy, run } = useBusyAction();
  const exit = useProtectedExit({ enabled: true, isSending: busy });
  const isShown = useIsMounted();
  const leave = () => exit.requestExit(onClose);

  async function save(chosen: CropArea) {
    setError('');
    const photo = await buildProfilePhotoFile(sourceUrl, chosen).catch((failure) =>
      setError(failure instanceof Error ? failure.message : 'Não foi possível gerar o recorte da foto.'),
    );
    if (!photo) return;
    await onSave(photo);
    // the user may have closed this dialog during the upload, and be cropping another photo
    if (isShown()) onClose();
  }

  return (
    <>
      <BaseDialog
        open
        fullWidth
        maxWidth="md"
        busy={busy}
        onClose={leave}
        // closes without asking about unsaved changes, as the photo has already been sent
        onStopWaiting={() => exit.bypassAndRun(onClose)}
      >
        <DialogTitleWithClose onClose={leave} disabled={busy}>
          Ajustar foto
        </DialogTitleWithClose>
        <DialogContent>
          <Stack spacing={2} inert={busy} sx={{ opacity: busy ? 0.6 : 1 }}>
            <Typography color="textSecondary">
              Arraste a imagem e ajuste o zoom para escolher o enquadramento.
            </Typography>
            {error && <Alert severity="error">{error}</Alert>}
            <PhotoCropper sourceUrl={sourceUrl} onCrop={setArea} />
          </Stack>
        </DialogContent>
        <DialogActions>
          <Button onClick={leave} disabled={busy}>
            Cancelar
          </Button>
          <Button variant="contained" disabled={busy || !area} onClick={() => area && run(() => save(area))}>
            {busy ? 'Processando...' : 'Salvar foto'}
          </Button>
        </DialogActions>
      </BaseDialog>
      {exit.dialog}
    </>
  );
}
