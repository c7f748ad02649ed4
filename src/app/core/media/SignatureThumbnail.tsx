/*
 * Shows a signature as a button that opens its preview, or the `alt` text if the item has no id to
 * build a path from.
 */
import { Tooltip } from '@mui/material';
import { INK_ON_WHITE } from '../signature/inkOnWhite';
import { mediaDownloadPath, type StoredMedia } from './mediaDownloads';
import { ProtectedImageButton } from './ProtectedImageButton';

const SIZES = { compact: { width: 78, height: 56 }, gallery: { width: 164, height: 96 } };

interface SignatureThumbnailProps {
  item: StoredMedia;
  size?: keyof typeof SIZES;
  onPreview: () => void;
}

/**
 * The signature is fitted, not cropped, so that no stroke is cut off. `ProtectedImageButton`
 * merges `sx` after its own styles, so the white replaces its grey.
 */
export function SignatureThumbnail({ item, size = 'compact', onPreview }: SignatureThumbnailProps) {
  return (
    <Tooltip title="Clique para ampliar a assinatura" describeChild>
      <span>
        <ProtectedImageButton
          path={item.id ? mediaDownloadPath(item.id) : undefined}
          label="Visualizar assinatura coletada"
          alt="Assinatura"
          fit="contain"
          onClick={onPreview}
          sx={{ ...SIZES[size], bgcolor: 'common.white', ...INK_ON_WHITE }}
        />
      </span>
    </Tooltip>
  );
}
