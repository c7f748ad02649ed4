import { mediaPath, type StoredMedia } from './mediaDownloads';
import { OwnedImageButton } from './OwnedImageButton';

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
    <OwnedImageButton
      path={item.id ? mediaPath(item.id) : undefined}
      label={`Visualizar ${label}`}
      alt={label}
      fit={size === 'compact' ? 'cover' : 'contain'}
      onClick={onPreview}
      sx={SIZES[size]}
    />
  );
}
