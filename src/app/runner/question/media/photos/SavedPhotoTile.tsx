/*
 * Shows a saved photo, either from a preview held on this device or by download from the server.
 * Downloads wait until the tile is in view.
 */
import { mediaDownloadPath } from '../../../../core/media/mediaDownloads';
import { useProtectedImage } from '../../../../core/media/useProtectedImage';
import { useViewportVisibility } from '../../../../core/media/useViewportVisibility';
import type { SavedMedia } from '../../../state/questionMedia';
import { PhotoTile } from './PhotoTile';

interface SavedPhotoTileProps {
  item: SavedMedia;
  disabled: boolean;
  onRemove: () => void;
}

export function SavedPhotoTile({ item, disabled, onRemove }: SavedPhotoTileProps) {
  const { ref, isVisible } = useViewportVisibility();
  // Photos in local custody use their own preview URL, and the download stays switched off for
  // them.
  const isRemote = !item._local_custody;
  const { imageUrl } = useProtectedImage(mediaDownloadPath(item.id), { enabled: isRemote && isVisible });
  // A missing local preview is null or undefined; the tile expects undefined and then shows its
  // icon.
  return (
    <PhotoTile
      ref={ref}
      imageUrl={isRemote ? imageUrl : (item._local_preview_url ?? undefined)}
      alt="Foto salva"
      removeLabel="Remover foto salva"
      {...{ disabled, onRemove }}
    />
  );
}
