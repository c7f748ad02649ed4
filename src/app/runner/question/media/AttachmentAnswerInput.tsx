/*
 * Lets the worker attach files to a question and shows them as cards, first the waiting ones and
 * then the saved ones. `useQuestionFiles` supplies both lists, their count and the removal, and
 * the surrounding section gets the same object. A pick passes through `filterAllowedFiles` before
 * it is added, and a removal is first asked for by id.
 */
import AttachFileIcon from '@mui/icons-material/AttachFile';
import { Stack, Typography } from '@mui/material';
import { useRef } from 'react';
import { fileAcceptAttribute } from '../../../../form/fileChecks';
import { AttachmentCard } from '../../../core/media/AttachmentCard';
import { FileChooser } from '../../../core/widgets/forms/fields/FileChooser';
import type { RunnerQuestionCardProps } from '../cardProps';
import { fileQuestionCaption, getFileLimits } from '../questionTexts';
import { AddFileButton } from './AddFileButton';
import { filterAllowedFiles } from './pickedFiles';
import { FileRow, QuestionFilesSection } from './QuestionFilesSection';
import { fileFailureText, isFileBeingStored, useQuestionFiles } from './useQuestionFiles';

export function AttachmentAnswerInput(props: RunnerQuestionCardProps) {
  const { question, required, disabled, onRetryFile } = props;
  // The chooser's input is clicked through this ref when the visible button is pressed. It is null
  // until the input is mounted, hence the optional call.
  const chooser = useRef<HTMLInputElement>(null);
  // Saved files are taken from this result and not from `props.files`, so that the lists,
  // `files.count` and the removal come from one source.
  const files = useQuestionFiles(props, 'ARQUIVO');
  // Waiting and saved files share one `removal`, so while it runs, the cards of both groups are
  // disabled. A waiting card is also disabled while its own file is being stored.
  const { saved, picked, removal } = files;
  // The limit is used twice: with a count of 1, the dialog takes a single file, and the limit text
  // appears once `files.count` reaches it. With a count of 3, two saved files and one waiting file
  // are enough for that.
  const { count } = getFileLimits(question);
  // A single file in local custody adds the device to the caption for all saved files, so the text
  // doesn't say that each of them is there.
  const place = saved.some((item) => item._local_custody) ? ' no dispositivo' : '';
  // `source` is a function because the section decides on the refusal text, which the button needs
  // for its tooltip and its disabled state.
  return (
    <QuestionFilesSection
      files={files}
      caption={fileQuestionCaption(question, required)}
      source={(refusal) => (
        <>
          <AddFileButton
            refusal={refusal}
            disabled={disabled}
            startIcon={<AttachFileIcon />}
            onClick={() => chooser.current?.click()}
          >
            Anexar arquivo
          </AddFileButton>
          <FileChooser
            ref={chooser}
            accept={fileAcceptAttribute(question.tipos_permitidos)}
            multiple={count > 1}
            onPick={(chosen) => files.add(filterAllowedFiles(question, chosen, files.count))}
          />
        </>
      )}
      limit={files.count >= count ? `Esta pergunta permite no máximo ${count} arquivo(s).` : ''}
    >
      {files.count > 0 && (
        // this element stays when a pending file becomes a saved one: otherwise, the next question would ignore presses
        // for a moment
        <Stack spacing={1}>
          {picked.length > 0 && (
            <>
              <FileRow>
                {picked.map((file) => (
                  <AttachmentCard
                    key={file.id}
                    item={{}}
                    filename={file.file.name}
                    sizeBytes={file.file.size}
                    isPending
                    uploading={file.status === 'uploading'}
                    failed={file.status === 'error'}
                    reason={fileFailureText('ARQUIVO', file.errorMessage)}
                    disabled={disabled || removal.isRunning || isFileBeingStored(file)}
                    onRetry={() => onRetryFile(question, file)}
                    onRemove={() => removal.ask(file.id)}
                  />
                ))}
              </FileRow>
              <Typography variant="body2">{files.addedText}</Typography>
            </>
          )}
          {saved.length > 0 && (
            <>
              <Typography variant="body2">{`${saved.length} arquivo(s) salvo(s)${place}`}</Typography>
              <FileRow>
                {saved.map((item) => (
                  <AttachmentCard
                    key={item.id}
                    item={item}
                    isPending={item._local_custody}
                    disabled={disabled || removal.isRunning}
                    onRemove={() => removal.ask(item.id)}
                  />
                ))}
              </FileRow>
            </>
          )}
        </Stack>
      )}
    </QuestionFilesSection>
  );
}
