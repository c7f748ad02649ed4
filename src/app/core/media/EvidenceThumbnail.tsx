/*
 * Turns a stored photo into a button that opens its preview; an item without an id has no path to
 * load, so the button falls back to its `alt` text.
 */
import { mediaDownloadPath, type StoredMedia } from './mediaDownloads';
import { ProtectedImageButton } from './ProtectedImageButton';

/**
 * Compact thumbnails are cropped to fill their frame, gallery ones show the whole photo.
 */
const SIZES = {
  compact: { width: 78, height: 56 },
  gallery: { width: '100%', height: { xs: 144, sm: 168 } },
};

interface EvidenceThumbnailProps {
  item: StoredMedia;
  label?: string;
  size?: keyof typeof SIZES;
  onPreview: () => void;
}

export function EvidenceThumbnail(props: EvidenceThumbnailProps) {
  const { item, label = 'Evidência', size = 'compact', onPreview } = props;
  return (
    <ProtectedImageButton
      path={item.id ? mediaDownloadPath(item.id) : undefined}
      label={`Visualizar ${label}`}
      alt={label}
      fit={size === 'compact' ? 'cover' : 'contain'}
      onClick={onPreview}
      sx={SIZES[size]}
    />
  );
}
