/*
 * Shows a target's attachments of type FOTO as a grid of tiles, stored photos before uploads, and
 * opens stored ones in a full-screen viewer. The window's width sets the number of columns, which
 * also goes to useExpandableList. The preview state links tiles and viewer: a tile sets it,
 * navigation changes its index, and closing clears it.
 */
import { Box, Typography, useMediaQuery } from '@mui/material';
import type { Theme } from '@mui/material/styles';
import { useState } from 'react';
import { apiPath } from '../../../../client/apiPath';
import type { TargetAttachment } from '../../../../client/records/target';
import { EvidenceLightbox } from '../../../core/media/lightbox/EvidenceLightbox';
import { downloadFile } from '../../../core/media/mediaDownloads';
import { TargetPhotoTile, targetPhotoPath } from './TargetPhotoTile';
import { TargetPhotoUploadTile } from './TargetPhotoUploadTile';
import type { AttachmentActions } from './useAttachmentActions';
import { useExpandableList } from './useExpandableList';

/**
 * Also the props of TargetFilesSection; both sections get all records and filter them by type.
 */
export interface AttachmentSectionProps {
  targetId: string;
  records: TargetAttachment[];
  actions: AttachmentActions;
  /** Undefined if the user lacks the permission. */
  onRemove?: (attachment: TargetAttachment) => void;
}

interface TargetPhotosSectionProps extends AttachmentSectionProps {
  /** Title of the full-screen viewer. */
  title: string;
}

export function TargetPhotosSection({
  targetId,
  records,
  actions,
  onRemove,
  title,
}: TargetPhotosSectionProps) {
  const columns = usePhotoColumns();
  const photos = records.filter(({ tipo }) => tipo === 'FOTO');
  const uploads = actions.uploads.filter(({ type }) => type === 'FOTO');
  // Both numbers are the column count, so the limit follows the width of a row. Only stored photos
  // are counted.
  const { shown, buttons } = useExpandableList(photos.length, columns, columns);
  // Keeps the list as it was when the viewer opened, so a refetch or removal can't move the index
  // to another photo. It holds all photos, not just the shown tiles: with 5 of 12 shown, opening
  // the third gives index 2 in a list of 12. That index fits both lists because the shown part
  // starts at 0.
  const [preview, setPreview] = useState<{ items: TargetAttachment[]; index: number } | null>(null);
  // Stays below the hooks, as their number must not change when the first photo is added.
  if (photos.length + uploads.length === 0) return null;
  return (
    <section>
      <Typography component="h3" variant="subtitle1" sx={{ mb: 1 }}>
        Fotos
      </Typography>
      <Box sx={{ display: 'grid', gap: 1.5, gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}>
        {photos.slice(0, shown).map((photo, index) => (
          <TargetPhotoTile
            key={photo.id}
            item={photo}
            targetId={targetId}
            onOpen={() => setPreview({ items: photos, index })}
            onRemove={onRemove && (() => onRemove(photo))}
            removing={actions.isBeingRemoved(photo)}
          />
        ))}
        {/* uploads are always visible, as "Ver mais" must not hide their errors */}
        {uploads.map((upload) => (
          <TargetPhotoUploadTile key={upload.id} upload={upload} onResend={() => actions.resend(upload)} />
        ))}
      </Box>
      {buttons}
      <EvidenceLightbox
        preview={preview && { ...preview, title }}
        onClose={() => setPreview(null)}
        onNavigate={(index) => setPreview(preview && { ...preview, index })}
        getImageUrl={({ id }) => targetPhotoPath(targetId, id)}
        onDownload={(photo) => downloadPhoto(targetId, photo)}
      />
    </section>
  );
}

/**
 * Downloads use a path of their own, not the one that tiles and viewer show. The catch also keeps
 * a failed download from becoming an unhandled rejection.
 */
function downloadPhoto(targetId: string, { id, nome_original }: TargetAttachment) {
  const path = apiPath`/alvos/${targetId}/anexos/${id}/download`;
  // no error message, as users notice that no file was downloaded
  return downloadFile(path, nome_original || 'foto').catch(console.warn);
}

/**
 * All three queries run in each render, as hooks must not depend on a condition.
 */
function usePhotoColumns(): number {
  const isAtLeast = {
    sm: useMediaQuery<Theme>((theme) => theme.breakpoints.up('sm')),
    md: useMediaQuery<Theme>((theme) => theme.breakpoints.up('md')),
    lg: useMediaQuery<Theme>((theme) => theme.breakpoints.up('lg')),
  };
  // Tested from the widest down, because a wide window matches the smaller breakpoints too. At md,
  // sm and md match but lg doesn't, which gives 4 columns.
  if (isAtLeast.lg) return 5;
  if (isAtLeast.md) return 4;
  return isAtLeast.sm ? 3 : 1;
}
