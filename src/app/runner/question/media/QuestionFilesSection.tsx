/*
 * Lays out the part of a question that holds its photos or files: title, caption, add button,
 * warnings, the entries and the dialog that confirms a removal. It keeps no state of its own. What
 * is loading, how many files there are and whether a removal awaits an answer come from `files`,
 * while the caller supplies the entries as `children` and the add button through `source`.
 */
import { Alert, Stack, Typography } from '@mui/material';
import type { ReactNode } from 'react';
import { ignorePressesOnMovedRows } from '../../../core/presses/unseenContent';
import { ConfirmDialog } from '../../../core/widgets/dialogs/ConfirmDialog';
import type { QuestionFiles } from './useQuestionFiles';

interface QuestionFilesSectionProps {
  files: QuestionFiles;
  caption: string;
  /** Renders the buttons that add photos or files. `refusal` says why none can be added, or is empty. */
  source: (refusal: string) => ReactNode;
  /** Message shown once the question has as many files as it may; otherwise empty. */
  limit: string;
  children: ReactNode;
}

/**
 * Looked up by the `kind` of the files, so a further kind needs a full set of texts here.
 */
const TEXTS = {
  FOTO: {
    title: 'Fotos da resposta',
    reading: 'Carregando as fotos desta pergunta...',
    unread: 'Não foi possível carregar as fotos já salvas.',
    none: 'Nenhuma foto anexada nesta pergunta.',
    another: 'Remova uma foto para anexar outra.',
    question: 'Remover a foto?',
    consequence: 'A foto será apagada e não poderá ser recuperada.',
  },
  ARQUIVO: {
    title: 'Arquivo anexo',
    reading: 'Carregando os arquivos desta pergunta...',
    unread: 'Não foi possível carregar os arquivos já salvos.',
    none: 'Nenhum arquivo anexado nesta pergunta.',
    another: 'Remova um arquivo para anexar outro.',
    question: 'Remover o arquivo?',
    consequence: 'O arquivo será apagado e não poderá ser recuperado.',
  },
};

export function QuestionFilesSection({ files, caption, source, limit, children }: QuestionFilesSectionProps) {
  const { kind, isTrial, reading, count, warning, removal } = files;
  const texts = TEXTS[kind];
  // A trial run words the empty case through `addedText`, which is built for a count of 0 too.
  const none = isTrial ? files.addedText : texts.none;
  // Becomes `false` once reading is done and the question has files, so that no line appears. The
  // failure text stays even if files have been added since.
  const state = { running: texts.reading, failed: texts.unread, done: count === 0 && none }[reading];
  // While the files load, `source` gets the loading text as its refusal, because the count isn't
  // complete yet. Afterwards only `limit` can refuse, so photos or files can still be added when
  // reading has failed.
  return (
    <Stack ref={ignorePressesOnMovedRows} spacing={1}>
      <div>
        <Typography variant="subtitle2" component="h4">
          {texts.title}
        </Typography>
        <Typography variant="body2" color="textSecondary">
          {caption}
        </Typography>
      </div>
      {source(reading === 'running' ? texts.reading : limit)}
      {warning && <Alert severity="warning">{warning}</Alert>}
      {limit && <Typography variant="body2">{`${limit} ${texts.another}`}</Typography>}
      {children}
      {state && (
        <Typography variant="body2" color="textSecondary">
          {state}
        </Typography>
      )}
      <ConfirmDialog
        open={removal.isAsked}
        title={texts.question}
        message={texts.consequence}
        confirmText="Remover"
        onCancel={removal.cancel}
        onConfirm={removal.confirm}
      />
    </Stack>
  );
}

export function FileRow({ children }: { children: ReactNode }) {
  return (
    <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap', alignItems: 'flex-start' }}>
      {children}
    </Stack>
  );
}
