import DeleteOutlinedIcon from '@mui/icons-material/DeleteOutlined';
import { Box, Button, CircularProgress, Paper, Tooltip, Typography } from '@mui/material';
import { ActionButton } from '../widgets/ActionButton';
import { DownloadButton } from './DownloadButton';
import { FileTypeIcon } from './FileTypeIcon';
import { formatFileSize } from './fileSize';
import { downloadFile, downloadMedia, type StoredMedia } from './mediaDownloads';

export interface AttachmentCardProps<Item extends StoredMedia> {
  item: Item;
  /** Shown, and the name under which the file is saved. */
  filename?: string;
  sizeBytes?: number;
  /** Nothing may be removed now. */
  disabled?: boolean;
  /** The file isn't on the server yet. */
  isPending?: boolean;
  uploading?: boolean;
  failed?: boolean;
  /** Why it has failed. */
  reason?: string;
  onRemove?: () => void;
  onRetry?: () => void;
  /** Where the file lies when it is no execution's media. */
  downloadUrl?: string | ((item: Item) => string | undefined);
  /** Takes the place of the download. */
  onDownload?: (item: Item) => unknown;
  compact?: boolean;
}

/** One file: what it is, how its upload goes, and what can be done with it. */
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
        <DownloadButton size="small" label="Baixar arquivo" onDownload={() => download(props, filename)} />
      )}
      {onRemove && (
        <ActionButton size="small" label="Remover" disabled={disabled} onClick={onRemove}>
          <DeleteOutlinedIcon fontSize="small" />
        </ActionButton>
      )}
    </Paper>
  );
}

async function download<Item extends StoredMedia>(props: AttachmentCardProps<Item>, filename: string) {
  const { item, downloadUrl, onDownload } = props;
  const path = typeof downloadUrl === 'function' ? downloadUrl(item) : downloadUrl;
  try {
    if (onDownload) await onDownload(item);
    else await (path ? downloadFile(path, filename) : downloadMedia(item));
  } catch (failure) {
    // people see that no file has come, and the button offers itself again
    console.warn(failure);
  }
}
