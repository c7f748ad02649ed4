/*
 * Answers a question with photos. Picked photos are first checked one by one, then cut to the
 * number the question still allows, and the rest goes to `useQuestionFiles`, which adds them to
 * the draft and starts the upload. The grid shows four groups in a fixed order: saved photos,
 * picked ones, captures recovered from an earlier session and refused ones. Only the refused ones
 * live in this component's state; the others come through `files`.
 */
import { Stack, Typography } from '@mui/material';
import { useState } from 'react';
import { discardSessionCameraCaptureIfOwned } from '../../../../../offline/vault/nativeMediaBridge';
import type { RunnerQuestionCardProps } from '../../cardProps';
import { photoQuestionCaption } from '../../questionTexts';
import { checkPickedPhotos, type RefusedPhoto } from '../pickedFiles';
import { QuestionFilesSection } from '../QuestionFilesSection';
import { useQuestionFiles } from '../useQuestionFiles';
import { AddPhotoButton } from './AddPhotoButton';
import { limitEvidenceSelection } from './evidenceSelection';
import { PendingPhotoTile } from './PendingPhotoTile';
import { SavedPhotoTile } from './SavedPhotoTile';

/** Height of two lines: one counts the saved photos, one those that are still being stored. */
const ROOM_FOR_BOTH_COUNTS = '2lh';

export function PhotoAnswerInput(props: RunnerQuestionCardProps) {
  const { question, required, disabled } = props;
  const files = useQuestionFiles(props, 'FOTO');
  const { saved, picked, captures, removal } = files;
  /** Photos that were refused when they were picked. They aren't in the draft, so that no save waits for them. */
  const [refused, setRefused] = useState<readonly RefusedPhoto[]>([]);
  const maximum = question.maximo_fotos;
  // A maximum of 0 means no limit. With a maximum of 3, two saved photos and one pending photo
  // fill the question; refused photos take no place.
  const isFull = maximum > 0 && files.count >= maximum;

  async function pick(selected: File[]) {
    // This check comes before the limit, so that a refused photo doesn't use up a place. With a
    // maximum of 3, one saved and one pending photo, picking five of which one is refused leaves
    // four for one place: one is added and three are ignored.
    const sorted = await checkPickedPhotos(question, selected);
    const selection = limitEvidenceSelection({
      selected: sorted.accepted,
      maximum,
      persistedCount: saved.length,
      pendingCount: files.addedCount,
    });
    // Neither refused nor surplus photos get into the draft. In the example that makes four names
    // whose camera captures may be discarded.
    const leftOut = [...sorted.refused.map(({ file }) => file), ...selection.ignored];
    // Not awaited, so the accepted photos don't wait for the clean-up.
    for (const { name } of leftOut) void discardSessionCameraCaptureIfOwned(name);
    // Builds on the latest list, as it may have changed while the photos were being checked.
    setRefused((known) => [...known, ...sorted.refused]);
    // Called even if nothing was accepted, because it also shows the message about the limit or
    // clears an older warning.
    files.add(selection);
  }

  // Refused photos make the grid appear but don't enter the counts below it. Their tiles get no
  // retry, and removing one needs no confirmation since it only leaves the local list. A capture
  // under recovery is passed as `uploading` without a `localKey`, which also blocks its removal
  // until recovery ends.
  return (
    <QuestionFilesSection
      files={files}
      caption={photoQuestionCaption(question, required)}
      source={(refusal) => <AddPhotoButton disabled={disabled} refusal={refusal} onPick={pick} />}
      limit={isFull ? `Esta pergunta permite no máximo ${maximum} foto(s).` : ''}
    >
      {files.count + refused.length > 0 && (
        <div>
          {/* saved photos keep their position, so that nothing shifts under the finger */}
          <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap', alignItems: 'flex-start' }}>
            {saved.map((item) => (
              <SavedPhotoTile
                key={item.id}
                item={item}
                disabled={disabled || removal.isRunning}
                onRemove={() => removal.ask(item.id)}
              />
            ))}
            {picked.map((file) => (
              <PendingPhotoTile
                key={file.id}
                photo={file}
                disabled={disabled || removal.isRunning}
                onRemove={() => removal.ask(file.id)}
                onRetry={() => props.onRetryFile(question, file)}
              />
            ))}
            {/* camera photos that weren't stored before the app closed */}
            {captures.map((capture) => (
              <PendingPhotoTile
                key={capture.id}
                photo={{
                  file: { name: capture.capture_name, size: capture.size, type: capture.mime },
                  status: props.pendingRecovering ? 'uploading' : 'error',
                  errorMessage: props.pendingErrors?.[capture.capture_name] ?? capture.last_error,
                }}
                disabled={disabled || removal.isRunning}
                onRemove={() => removal.ask(capture.id)}
                onRetry={() => props.onRetryPendingMedia(question)}
              />
            ))}
            {refused.map(({ id, file, reason }) => (
              <PendingPhotoTile
                key={id}
                photo={{ file, status: 'error', errorMessage: reason }}
                disabled={disabled || removal.isRunning}
                onRemove={() => setRefused((known) => known.filter((photo) => photo.id !== id))}
              />
            ))}
          </Stack>
          {files.count > 0 && (
            <Typography variant="body2" sx={{ mt: 0.5, minHeight: ROOM_FOR_BOTH_COUNTS }}>
              {saved.length > 0 && <span>{saved.length} foto(s) salva(s)</span>}
              {saved.length > 0 && files.addedCount > 0 && <br />}
              {files.addedCount > 0 && <span>{files.addedText}</span>}
            </Typography>
          )}
        </div>
      )}
    </QuestionFilesSection>
  );
}
