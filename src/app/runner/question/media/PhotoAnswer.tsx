/*
 * Shows the photos of a question in one row: saved ones, those picked into the draft, and camera
 * captures recovered from an earlier session. The three come from different places and have their
 * own callbacks for removal, but they count together towards the maximum. New photos pass through
 * `pick`, which cuts the selection to the free places before the draft gets it.
 */
import { Stack, Typography } from '@mui/material';
import { discardSessionCameraCaptureIfOwned } from '../../../../offline/vault/nativeMediaBridge';
import { limitEvidenceSelection } from '../../media/evidenceSelection';
import type { RunnerQuestionCardProps } from '../cardProps';
import { photoQuestionCaption } from '../questionTexts';
import { FileBlock } from './FileBlock';
import { PendingPhotoTile } from './PendingPhotoTile';
import { PhotoSources } from './PhotoSources';
import { SavedPhotoTile } from './SavedPhotoTile';
import { useDraftFiles } from './useDraftFiles';

/** Two lines: how many are saved, and how many are still being stored. */
const ROOM_FOR_BOTH_COUNTS = '2lh';

export function PhotoAnswer(props: RunnerQuestionCardProps) {
  // The recovered captures may be missing from the props, and the empty default lets them be
  // counted without a check.
  const { question, photos, required, disabled, recoveredPendingMedia: captures = [] } = props;
  const files = useDraftFiles(props, 'FOTO');
  // A maximum of 0 stands for no limit, and so does a missing one: `isFull` then stays false
  // however many photos there are.
  const maximum = question.maximo_fotos ?? 0;
  // Recovered captures count as pending, like picked files. With a maximum of 5, two saved photos,
  // one picked and two recovered fill the question; without the captures, two more could be added.
  const pendingCount = files.picked.length + captures.length;
  const isFull = maximum > 0 && photos.length + pendingCount >= maximum;
  const limit = isFull ? `Esta pergunta permite no máximo ${maximum} foto(s).` : '';

  function pick(selected: File[]) {
    // Saved and pending photos are passed separately, although both take up places. The result
    // goes to the draft as a whole.
    const selection = limitEvidenceSelection({
      selected,
      maximum,
      persistedCount: photos.length,
      pendingCount,
    });
    // Photos beyond the limit don't enter the draft, so their camera captures are discarded by
    // name. The calls aren't awaited, so adding the accepted photos doesn't wait for them.
    for (const { name } of selection.ignored) void discardSessionCameraCaptureIfOwned(name);
    files.add(selection);
  }

  return (
    <FileBlock
      title="Fotos da resposta"
      caption={photoQuestionCaption(question, required)}
      source={<PhotoSources disabled={disabled} refusal={limit} onPick={pick} />}
      warning={files.warning}
      limit={limit && `${limit} Remova uma foto para anexar outra.`}
    >
      {pendingCount + photos.length > 0 && (
        <div>
          {/* a photo that was stored stays in its place: nothing may move under a finger */}
          <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap', alignItems: 'flex-start' }}>
            {photos.map((item) => (
              <SavedPhotoTile
                key={item.id}
                item={item}
                disabled={disabled}
                onRemove={() => props.onRemoveMedia(question, item)}
              />
            ))}
            {files.picked.map((file) => (
              <PendingPhotoTile
                key={file.id}
                photo={file}
                disabled={disabled}
                onRemove={() => files.remove(file)}
                onRetry={() => props.onRetryFile(question, file)}
              />
            ))}
            <RecoveredPhotos {...props} />
          </Stack>
          <Typography variant="body2" sx={{ mt: 0.5, minHeight: ROOM_FOR_BOTH_COUNTS }}>
            {photos.length > 0 && <span>{photos.length} foto(s) salva(s)</span>}
            {photos.length > 0 && pendingCount > 0 && <br />}
            {pendingCount > 0 && <span>{pendingCount} foto(s) aguardando salvamento nesta pergunta.</span>}
          </Typography>
        </div>
      )}
      {pendingCount + photos.length === 0 && (
        <Typography variant="body2" color="textSecondary">
          Nenhuma foto anexada nesta pergunta.
        </Typography>
      )}
    </FileBlock>
  );
}

/** What the camera had taken when the app was closed in between. */
function RecoveredPhotos(props: RunnerQuestionCardProps) {
  // A capture has no upload status of its own, so it gets one here in the shape that the tile
  // expects: `uploading` while the question's captures are being recovered, otherwise `error`. A
  // text in `pendingErrors` under its name goes before the error kept with the capture. Removal
  // concerns one capture, but a retry names only the question.
  const { question, disabled, recoveredPendingMedia = [], pendingRecovering, pendingErrors } = props;
  return recoveredPendingMedia.map((capture) => (
    <PendingPhotoTile
      key={capture.id}
      photo={{
        file: { name: capture.capture_name, size: capture.size, type: capture.mime },
        status: pendingRecovering ? 'uploading' : 'error',
        errorMessage: pendingErrors?.[capture.capture_name] ?? capture.last_error,
      }}
      disabled={disabled}
      onRemove={() => props.onRemovePendingMedia(question, capture)}
      onRetry={() => props.onRetryPendingMedia(question)}
    />
  ));
}
