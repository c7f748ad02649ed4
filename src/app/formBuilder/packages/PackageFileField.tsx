/*
 * Offers two ways to pick one package, dropping it on a dashed area or choosing it in the
 * browser's file dialog, and passes both through the same function to `onChoose`. The component
 * remembers no file itself: the parent supplies `chosen` and `busy`. While `busy` is set, the area
 * shows a loader and accepts neither clicks nor drops.
 */
import UploadFileIcon from '@mui/icons-material/UploadFile';
import { Button, Chip, Stack, Typography } from '@mui/material';
import { type DragEvent, useRef } from 'react';
import { formatImportFileSize } from '../../core/grid/import/importFile';
import { FileChooser } from '../../core/widgets/forms/fields/FileChooser';
import { CenteredLoader } from '../../core/widgets/loading/CenteredLoader';
import { ACCEPTED_PACKAGES } from './packageFile';

interface PackageFileFieldProps {
  chosen: File | undefined;
  busy: boolean;
  onChoose: (file: File) => void;
}

/** Area to drop or select a package, which is checked at once. */
export function PackageFileField({ chosen, busy, onChoose }: PackageFileFieldProps) {
  // Lets a click on the area open the dialog of the file input. The input is a sibling of the area
  // and not inside it, so the click sent to it doesn't bubble back into the area's own handler.
  const picker = useRef<HTMLInputElement>(null);

  // Takes only the first file, so the others of a multiple drop are ignored. Dropping something
  // without files, such as selected text, gives an empty list and does nothing.
  function chooseFirstFile([file]: Iterable<File>) {
    if (file && !busy) onChoose(file);
  }

  function onFileDrop(event: DragEvent) {
    // Comes before the busy check, so that a file dropped while another is being checked doesn't
    // make the browser leave the page.
    event.preventDefault();
    chooseFirstFile(event.dataTransfer.files);
  }

  return (
    <Stack spacing={1.5} sx={{ textAlign: 'center' }}>
      <FileChooser ref={picker} aria-label="Pacote" accept={ACCEPTED_PACKAGES} onPick={chooseFirstFile} />
      <Stack
        spacing={1.5}
        // handles clicks on the whole area, including the button inside
        onClick={() => !busy && picker.current?.click()}
        // otherwise the browser would open the dropped file instead of the page
        onDragOver={(event) => event.preventDefault()}
        onDrop={onFileDrop}
        sx={{
          alignItems: 'center',
          p: 3,
          border: '2px dashed',
          borderColor: 'divider',
          cursor: busy ? undefined : 'pointer',
        }}
      >
        {busy ? (
          <CenteredLoader message="Validando pacote do formulário..." />
        ) : (
          <>
            <UploadFileIcon color="primary" sx={{ fontSize: 56 }} />
            <Typography sx={{ fontWeight: 700 }}>
              Selecione ou arraste o arquivo do formulário (.html ou .xml)
            </Typography>
            <Typography variant="body2">
              Pacotes oficiais (.html ou .xml) emitidos pelo Tovalin (máximo 15 MB).
            </Typography>
            {chosen && <Chip label={`${chosen.name} (${formatImportFileSize(chosen.size, 2)})`} />}
            <Button variant="outlined">
              {chosen ? 'Selecionar outro arquivo' : 'Procurar no computador'}
            </Button>
          </>
        )}
      </Stack>
      <Typography variant="caption">
        A integridade estrutural e a assinatura digital do pacote são verificadas automaticamente.
      </Typography>
    </Stack>
  );
}
