import DrawIcon from '@mui/icons-material/Draw';
import { Box, Button, CircularProgress, Stack, Typography } from '@mui/material';
import { useState } from 'react';
import { mediaDownloadPath } from '../media/mediaDownloads';
import { useProtectedImage } from '../media/useProtectedImage';
import { ConfirmDialog } from '../widgets/dialogs/ConfirmDialog';
import { INK_ON_WHITE } from './inkOnWhite';
import { SignatureDrawing } from './SignatureDrawing';
import { SignatureSurface } from './SignatureSurface';

interface SignaturePadProps {
  /** Id of a signature that is stored on the server. */
  mediaId?: string;
  /** Image of a signature that is stored on this device. */
  imageUrl?: string;
  /** Whether this device stores a signature, even if its image isn't available. */
  isKept?: boolean;
  disabled?: boolean;
  /** Called with the whole signature after each stroke. */
  onSave?: (image: File) => void;
  onClear?: () => void;
  /** Whether the signature is still being loaded or saved. */
  isLoading?: boolean;
}

const FILLED = { position: 'absolute', inset: 0 } as const;
const CENTRED = { ...FILLED, display: 'grid', placeItems: 'center' } as const;

/** Shows a signature, or lets the user draw one with a finger, a pen or the mouse. */
export function SignaturePad(props: SignaturePadProps) {
  const { mediaId, imageUrl, isKept = false, disabled = false, onSave, onClear, isLoading = false } = props;
  const [drawing] = useState(() => new SignatureDrawing());
  const [ink, setInk] = useState<'untouched' | 'drawn' | 'cleared'>('untouched');
  const [isAsking, setIsAsking] = useState(false);
  const isUntouched = ink === 'untouched';
  const storedPath = isUntouched && mediaId && !imageUrl ? mediaDownloadPath(mediaId) : '';
  const stored = useProtectedImage(storedPath, { enabled: storedPath !== '' });
  const shownImage = isUntouched ? (imageUrl ?? stored.imageUrl) : undefined;
  // while the stored signature's image is missing, a touch by accident must not draw over it
  const isImageMissing = isUntouched && (isKept || mediaId !== undefined) && !shownImage;
  const hasContent = shownImage !== undefined || isImageMissing || ink === 'drawn';
  // once the user draws, saving an earlier stroke must not block the next one
  const isWaiting = isUntouched && (isLoading || stored.isLoading);

  function clear() {
    setIsAsking(false);
    drawing.clearSignature();
    setInk('cleared');
    onClear?.();
  }

  return (
    <Box sx={{ maxWidth: 480 }}>
      <Box
        sx={{
          position: 'relative',
          height: 160,
          border: 1,
          borderColor: hasContent ? 'primary.main' : 'divider',
          borderRadius: 1,
          overflow: 'hidden',
          bgcolor: disabled ? 'grey.200' : '#fafafa',
          ...INK_ON_WHITE,
        }}
      >
        {shownImage && (
          <Box
            component="img"
            src={shownImage}
            alt="Assinatura registrada"
            sx={{ ...FILLED, width: 1, height: 1, p: 1, objectFit: 'contain' }}
          />
        )}
        {isImageMissing && !isWaiting && (
          <Box sx={{ ...CENTRED, color: 'text.secondary' }}>Assinatura registrada</Box>
        )}
        {!shownImage && !isImageMissing && (
          <SignatureSurface
            drawing={drawing}
            disabled={disabled || isWaiting}
            onBegin={() => setInk('drawn')}
            onStroke={onSave}
          />
        )}
        {!hasContent && !disabled && !isWaiting && <SignHereHint />}
        {isWaiting && (
          <Box sx={{ ...CENTRED, bgcolor: 'rgb(255 255 255 / 0.7)' }}>
            <CircularProgress size={28} aria-label="Carregando assinatura" />
          </Box>
        )}
      </Box>
      {!disabled && (
        <Stack direction="row" sx={{ minHeight: 44, alignItems: 'center', justifyContent: 'space-between' }}>
          <Typography variant="caption" color="textSecondary">
            Use o dedo ou o mouse para assinar
          </Typography>
          {hasContent && (
            <Button
              size="small"
              disabled={isLoading}
              // asks before a stored signature is deleted; without `onSave`, none was stored
              onClick={onSave ? () => setIsAsking(true) : clear}
              sx={{ flexShrink: 0 }}
            >
              Limpar assinatura
            </Button>
          )}
        </Stack>
      )}
      <ConfirmDialog
        open={isAsking}
        title="Limpar a assinatura?"
        message="A assinatura será apagada e não poderá ser recuperada."
        confirmText="Limpar"
        onCancel={() => setIsAsking(false)}
        onConfirm={clear}
      />
    </Box>
  );
}

function SignHereHint() {
  return (
    <Stack
      direction="row"
      spacing={1}
      sx={{
        ...FILLED,
        alignItems: 'center',
        justifyContent: 'center',
        color: 'text.secondary',
        pointerEvents: 'none',
      }}
    >
      <DrawIcon aria-hidden />
      <span>Assine aqui</span>
    </Stack>
  );
}
