/*
 * Shows a target's attachments of type ARQUIVO as cards: first the stored files, shortened to the
 * number that useExpandableList gives, then the uploads. Removing a stored file goes to the
 * panel's onRemove, which asks first, while retrying and dismissing an upload go straight to the
 * actions.
 */
import { Box, Typography } from '@mui/material';
import { apiPath } from '../../../../client/apiPath';
import { AttachmentCard } from '../../../core/media/AttachmentCard';
import type { AttachmentSectionProps } from './TargetPhotosSection';
import { useExpandableList } from './useExpandableList';

export function TargetFilesSection({ targetId, records, actions, onRemove }: AttachmentSectionProps) {
  const files = records.filter(({ tipo }) => tipo === 'ARQUIVO');
  const uploads = actions.uploads.filter(({ type }) => type === 'ARQUIVO');
  // Counts the stored files only. Uploads are rendered in full after them, so their progress and
  // errors are never cut off.
  const { shown, buttons } = useExpandableList(files.length, 3, 2);
  // Comes after the hook, which has to run in every render. A single upload is enough to show the
  // section.
  if (files.length + uploads.length === 0) return null;
  // The upload's error decides the state of its card: undefined means uploading and disabled, and
  // a text means failed, with retry and removal enabled.
  return (
    <section>
      <Typography component="h3" variant="subtitle1" sx={{ mb: 1 }}>
        Arquivos
      </Typography>
      <Box sx={CARDS}>
        {files.slice(0, shown).map((file) => (
          <AttachmentCard
            key={file.id}
            compact
            item={file}
            filename={file.nome_original || 'arquivo'}
            sizeBytes={file.tamanho_bytes}
            downloadUrl={apiPath`/alvos/${targetId}/anexos/${file.id}/download`}
            disabled={actions.isBeingRemoved(file)}
            onRemove={onRemove && (() => onRemove(file))}
          />
        ))}
        {uploads.map((upload) => (
          <div key={upload.id}>
            <AttachmentCard
              compact
              isPending
              item={{ id: upload.id, nome_arquivo: upload.file.name, tamanho_bytes: upload.file.size }}
              uploading={upload.error === undefined}
              failed={upload.error !== undefined}
              // no removal during the upload, as the server would store the file anyway
              disabled={upload.error === undefined}
              onRetry={() => actions.resend(upload)}
              onRemove={() => actions.dismiss(upload)}
            />
            {upload.error && (
              <Typography role="alert" variant="caption" color="error">
                {upload.error}
              </Typography>
            )}
          </div>
        ))}
      </Box>
      {buttons}
    </section>
  );
}

/**
 * The selector reaches into the cards and lifts their maximum width, so each one fills its grid
 * column.
 */
const CARDS = {
  display: 'grid',
  gap: 1,
  gridTemplateColumns: { xs: 'minmax(0, 1fr)', md: 'repeat(2, minmax(0, 1fr))' },
  // leaves more space for long file names
  '& .MuiPaper-root': { maxWidth: 'none' },
};
