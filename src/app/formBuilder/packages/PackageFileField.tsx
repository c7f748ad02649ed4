import UploadFileIcon from '@mui/icons-material/UploadFile';
import { Button, Chip, Stack, Typography } from '@mui/material';
import { type DragEvent, useRef } from 'react';
import { phrase } from '../../../text/words/agreement';
import { fileSizeText } from '../../core/grid/import/importFile';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { FileChooser } from '../../core/widgets/forms/fields/FileChooser';
import { CenteredLoader } from '../../core/widgets/loading/CenteredLoader';
import { ACCEPTED_PACKAGES } from './packageFile';

interface PackageFileFieldProps {
  chosen: File | undefined;
  busy: boolean;
  words: PortalWords;
  onChoose: (file: File) => void;
}

/** A file is dragged here or picked, and checked at once. */
export function PackageFileField({ chosen, busy, words, onChoose }: PackageFileFieldProps) {
  const ofForm = phrase('da', words.form);
  const picker = useRef<HTMLInputElement>(null);

  function take([file]: Iterable<File>) {
    if (file && !busy) onChoose(file);
  }

  function drop(event: DragEvent) {
    event.preventDefault();
    take(event.dataTransfer.files);
  }

  return (
    <Stack
      spacing={1.5}
      // without this the browser opens the file in place of the page
      onDragOver={(event) => event.preventDefault()}
      onDrop={drop}
      sx={{ alignItems: 'center', textAlign: 'center', p: 3, border: '2px dashed', borderColor: 'divider' }}
    >
      <FileChooser ref={picker} aria-label="Pacote" accept={ACCEPTED_PACKAGES} onPick={take} />
      {busy ? (
        <CenteredLoader message={`Validando pacote ${ofForm}...`} />
      ) : (
        <>
          <UploadFileIcon color="primary" sx={{ fontSize: 56 }} />
          <Typography sx={{ fontWeight: 700 }}>
            Selecione ou arraste o arquivo {ofForm} (.html ou .xml)
          </Typography>
          <Typography variant="body2">
            Pacotes oficiais (.html ou .xml) emitidos pelo Tovalin (máximo 15 MB).
          </Typography>
          {chosen && <Chip label={`${chosen.name} (${fileSizeText(chosen.size)})`} />}
          <Button variant="outlined" onClick={() => picker.current?.click()}>
            {chosen ? 'Selecionar outro arquivo' : 'Procurar no computador'}
          </Button>
        </>
      )}
      <Typography variant="caption">
        A integridade estrutural e a assinatura digital do pacote são verificadas automaticamente.
      </Typography>
    </Stack>
  );
}
