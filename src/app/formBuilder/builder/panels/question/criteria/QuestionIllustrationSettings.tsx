/*
 * Shows the illustration picture of one question and lets the user add, replace or remove it. The
 * visible button forwards its click to a FileChooser through a ref, and the picked file goes
 * straight into a POST. Removal deletes at the same path, and both requests run through the
 * `execute` function of the panel tools. Whether a picture exists is read from the question
 * record, not kept as state here, so the texts change only when a new record arrives as a prop.
 */
import { Alert, Button, Stack } from '@mui/material';
import { useRef } from 'react';
import { ApiClient } from '../../../../../../client/apiClient';
import { apiPath } from '../../../../../../client/apiPath';
import { deleteRecord } from '../../../../../../client/deleteRecord';
import type { FormQuestion } from '../../../../../../form/records/formRecords';
import { FileChooser } from '../../../../../core/widgets/forms/fields/FileChooser';
import { BuilderIllustrationImage } from '../../../structure/BuilderIllustrationImage';
import { CollapsibleSettings } from '../../CollapsibleSettings';
import type { PanelTools } from '../../panelTools';

interface QuestionIllustrationSettingsProps {
  question: FormQuestion;
  tools: PanelTools;
}

/** Uploads a picture as soon as it is chosen. The other settings wait for the save button. */
export function QuestionIllustrationSettings({ question, tools }: QuestionIllustrationSettingsProps) {
  const { data, disabled, execute } = tools;
  const chooser = useRef<HTMLInputElement>(null);
  // Upload and removal share this address, so a change here affects both.
  const path = apiPath`/formularios/${data.form.id}/perguntas/${question.id}/imagem-ilustrativa`;
  // A null, missing or empty path counts as no picture.
  const hasImage = Boolean(question.imagem_ilustrativa_caminho);

  // Replacing sends the same request as adding, with no deletion first. An empty pick never gets
  // here, because the `onPick` handler skips an undefined picture.
  const upload = (picture: File) =>
    execute(async () => {
      const form = new FormData();
      form.append('arquivo', picture);
      await ApiClient.post(path, form);
    });

  return (
    <CollapsibleSettings
      title="Imagem Ilustrativa / Orientação"
      summary={hasImage ? 'Configurada' : 'Nenhuma'}
    >
      {hasImage ? (
        <BuilderIllustrationImage formId={data.form.id} question={question} />
      ) : (
        <Alert severity="info">Adicione uma imagem de orientação ou exemplo visual para o operador.</Alert>
      )}
      <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap' }}>
        <Button variant="outlined" disabled={disabled} onClick={() => chooser.current?.click()}>
          {hasImage ? 'Substituir imagem' : 'Adicionar imagem'}
        </Button>
        {hasImage && (
          <Button
            variant="outlined"
            color="error"
            disabled={disabled}
            onClick={() => execute(() => deleteRecord(path))}
          >
            Remover
          </Button>
        )}
      </Stack>
      <FileChooser
        ref={chooser}
        accept="image/jpeg,image/png,image/webp"
        onPick={([picture]) => picture && upload(picture)}
      />
    </CollapsibleSettings>
  );
}
