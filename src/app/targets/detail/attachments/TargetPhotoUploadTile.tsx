/*
 * Shows a photo that isn't stored yet, in a dashed frame with the proportions of a stored photo's
 * tile, so the grid stays even. Progress is drawn until an error replaces it with a button to send
 * again and the reason below.
 */
import { Box, Button, CircularProgress, Tooltip, Typography } from '@mui/material';
import type { PendingTargetUpload } from './pendingUploads';

interface TargetPhotoUploadTileProps {
  upload: PendingTargetUpload;
  onResend: () => void;
}

/** A photo that is being uploaded. After an error it can be sent again, but not removed. */
export function TargetPhotoUploadTile({ upload, onResend }: TargetPhotoUploadTileProps) {
  // The circle shows a share only between 0 and 100: at 40 it is two fifths full. At 0 and at 100
  // it spins, since nothing is measured yet or only the end of the upload is awaited.
  const { file, progress, error } = upload;
  return (
    <Box sx={{ minWidth: 0 }}>
      <Box
        sx={{
          display: 'grid',
          placeItems: 'center',
          aspectRatio: '4 / 3',
          border: 1,
          borderStyle: 'dashed',
          borderColor: error ? 'error.main' : 'divider',
          borderRadius: 1,
        }}
      >
        {error ? (
          <Button size="small" color="warning" onClick={onResend}>
            Reenviar
          </Button>
        ) : (
          <CircularProgress
            size={32}
            aria-label={`Enviando ${file.name}`}
            variant={progress > 0 && progress < 100 ? 'determinate' : 'indeterminate'}
            value={progress}
          />
        )}
      </Box>
      <Typography noWrap variant="body2">
        {file.name}
      </Typography>
      {error && (
        <Tooltip title={error}>
          <Typography noWrap role="alert" variant="caption" component="p" color="error">
            {error}
          </Typography>
        </Tooltip>
      )}
    </Box>
  );
}
