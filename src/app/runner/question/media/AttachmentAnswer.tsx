/*
 * Shows the files of an attachment question in two rows, those waiting to be saved and those
 * already saved, below a button that adds more. Picked files pass through `acceptPickedFiles` and
 * then into the draft through `useDraftFiles`, while saved ones come from the props. Both groups
 * count towards the question's limit.
 */
import AttachFileIcon from '@mui/icons-material/AttachFile';
import { Typography } from '@mui/material';
import { useRef } from 'react';
import { fileAcceptAttribute } from '../../../../form/fileChecks';
import { AttachmentCard } from '../../../core/media/AttachmentCard';
import type { RunnerQuestionCardProps } from '../cardProps';
import { fileLimits, fileQuestionCaption } from '../questionTexts';
import { AddButton } from './AddButton';
import { FileBlock, FileRow } from './FileBlock';
import { FileChooser } from './FileChooser';
import { acceptPickedFiles } from './pickedFiles';
import { useDraftFiles } from './useDraftFiles';

export function AttachmentAnswer(props: RunnerQuestionCardProps) {
  // The saved files are renamed because `files` below stands for the draft's files. The two groups
  // are removed in different ways: saved ones through `onRemoveMedia`, waiting ones through
  // `files.remove`.
  const { question, files: saved, required, disabled, onRetryFile, onRemoveMedia } = props;
  // The visible button opens the file dialog by clicking the chooser's input through this ref.
  const chooser = useRef<HTMLInputElement>(null);
  const files = useDraftFiles(props, 'ARQUIVO');
  const { count } = fileLimits(question);
  // Waiting files take up places too. With a limit of 3, two saved files and one picked file fill
  // the question. The same number goes to `acceptPickedFiles`, which needs to know how many places
  // are taken.
  const heldCount = saved.length + files.picked.length;
  // This text is also the switch for the button: if it isn't empty, `AddButton` is disabled and
  // shows it as a tooltip. The block below repeats it with the advice to remove a file.
  const limit = heldCount >= count ? `Esta pergunta permite no máximo ${count} arquivo(s).` : '';
  // One file in local custody is enough for the caption of the whole row to mention the device.
  const place = saved.some((item) => item._local_custody) ? ' no dispositivo' : '';
  return (
    <FileBlock
      title="Arquivo anexo"
      caption={fileQuestionCaption(question, required)}
      source={
        <>
          <AddButton
            refusal={limit}
            disabled={disabled}
            startIcon={<AttachFileIcon />}
            onClick={() => chooser.current?.click()}
          >
            Anexar arquivo
          </AddButton>
          <FileChooser
            ref={chooser}
            accept={fileAcceptAttribute(question.tipos_permitidos)}
            multiple={count > 1}
            onPick={(picked) => files.add(acceptPickedFiles(question, picked, heldCount))}
          />
        </>
      }
      warning={files.warning}
      limit={limit && `${limit} Remova um arquivo para anexar outro.`}
    >
      {files.picked.length > 0 && (
        <FileRow count={`${files.picked.length} arquivo(s) aguardando salvamento nesta pergunta.`}>
          {files.picked.map((file) => (
            <AttachmentCard
              key={file.id}
              item={{}}
              filename={file.file.name}
              sizeBytes={file.file.size}
              isPending
              uploading={file.status === 'uploading'}
              failed={file.status === 'error'}
              disabled={disabled}
              onRetry={() => onRetryFile(question, file)}
              onRemove={() => files.remove(file)}
            />
          ))}
        </FileRow>
      )}
      {saved.length > 0 && (
        <FileRow count={`${saved.length} arquivo(s) salvo(s)${place}`}>
          {saved.map((item) => (
            <AttachmentCard
              key={item.id}
              item={item}
              isPending={item._local_custody}
              disabled={disabled}
              onRemove={() => onRemoveMedia(question, item)}
            />
          ))}
        </FileRow>
      )}
      {heldCount === 0 && (
        <Typography variant="body2" color="textSecondary">
          Nenhum arquivo anexado nesta pergunta.
        </Typography>
      )}
    </FileBlock>
  );
}
