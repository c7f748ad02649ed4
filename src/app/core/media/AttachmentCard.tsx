import DeleteOutlinedIcon from '@mui/icons-material/DeleteOutlined';
import { Box, Button, CircularProgress, Paper, Tooltip, Typography } from '@mui/material';
import { ActionButton } from '../widgets/ActionButton';
import { DownloadButton } from './DownloadButton';
import { FileTypeIcon } from './FileTypeIcon';
import { formatFileSize } from './fileSize';
import { downloadFile, downloadMedia, type StoredMedia } from './mediaDownloads';

export interface AttachmentCardProps<Item extends StoredMedia> {
  item: Item;
  /** Displayed name, also used for the downloaded file. */
  filename?: string;
  sizeBytes?: number;
  /** Disables the button that removes the file. */
  disabled?: boolean;
  /** The file isn't uploaded yet, so it can't be downloaded. */
  isPending?: boolean;
  uploading?: boolean;
  failed?: boolean;
  /** Why the upload failed. */
  reason?: string;
  onRemove?: () => void;
  onRetry?: () => void;
  /** Path of the file on the server, if it isn't evidence of an execution. */
  downloadUrl?: string | ((item: Item) => string | undefined);
  /** Replaces the default download. */
  onDownload?: (item: Item) => unknown;
  compact?: boolean;
}

/** A file with its name, size and upload status, and buttons to download, resend and remove it. */
export function AttachmentCard<Item extends StoredMedia>(props: AttachmentCardProps<Item>) {
  const { item, disabled, isPending, uploading = false, failed = false, reason } = props;
  const { onRemove, onRetry, compact } = props;
  const { filename = item.nome_arquivo || 'arquivo', sizeBytes = item.tamanho_bytes } = props;
  const size = formatFileSize(sizeBytes);
  return (
    <Paper
      variant="outlined"
      sx={{
        display: 'flex',
        alignItems: 'center',
        gap: 1,
        px: 1,
        py: compact ? 0.5 : 1,
        minWidth: compact ? 180 : 220,
        maxWidth: compact ? 260 : 320,
        ...(failed && { bgcolor: '#fdecea', borderColor: 'error.light' }),
      }}
    >
      <FileTypeIcon fileName={filename} />
      <Box sx={{ flex: 1, minWidth: 0 }}>
        <Tooltip title={filename}>
          <Typography noWrap sx={{ fontSize: compact ? '0.8rem' : '0.875rem', fontWeight: 600 }}>
            {filename}
          </Typography>
        </Tooltip>
        {size && (
          <Typography variant="caption" color="textSecondary">
            {size}
          </Typography>
        )}
        {failed && reason && (
          <Typography variant="caption" component="p" role="alert">
            {reason}
          </Typography>
        )}
      </Box>
      {uploading && <CircularProgress size={20} aria-label={`Enviando ${filename}`} />}
      {failed && onRetry && (
        <Button size="small" color="error" onClick={onRetry}>
          Reenviar
        </Button>
      )}
      {!isPending && item.id && (
        <DownloadButton
          size="small"
          label="Baixar arquivo"
          onDownload={() => downloadAttachment(props, filename)}
        />
      )}
      {onRemove && (
        <ActionButton size="small" label="Remover" disabled={disabled} onClick={onRemove}>
          <DeleteOutlinedIcon fontSize="small" />
        </ActionButton>
      )}
    </Paper>
  );
}

async function downloadAttachment<Item extends StoredMedia>(
  props: AttachmentCardProps<Item>,
  filename: string,
) {
  const { item, downloadUrl, onDownload } = props;
  const path = typeof downloadUrl === 'function' ? downloadUrl(item) : downloadUrl;
  try {
    if (onDownload) await onDownload(item);
    else await (path ? downloadFile(path, filename) : downloadMedia(item));
  } catch (failure) {
    // no message is shown: the user sees that no file has arrived, and can press the button again
    console.warn(failure);
  }
}
