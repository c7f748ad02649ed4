import { Stack, Typography } from '@mui/material';
import { useState } from 'react';
import type { FormQuestion } from '../../../../../../form/records/formRecords';
import type { PanelTools } from '../../panelTools';
import { ListHead } from '../ListHead';
import { NewOptionForm } from './NewOptionForm';
import { QuestionOptionEditor } from './QuestionOptionEditor';

interface QuestionOptionsEditorProps {
  question: FormQuestion;
  tools: PanelTools;
}

/** Each option is saved by itself. */
export function QuestionOptionsEditor({ question, tools }: QuestionOptionsEditorProps) {
  const [isAdding, setIsAdding] = useState(false);
  const { options } = question;
  return (
    <Stack spacing={1.5}>
      <ListHead
        title={`Opções de Resposta (${options.length})`}
        addText="Opção"
        canAdd={!tools.disabled}
        isAdding={isAdding}
        onAdd={() => setIsAdding(true)}
      />
      {isAdding && <NewOptionForm question={question} tools={tools} onClose={() => setIsAdding(false)} />}
      {options.map((option) => (
        <QuestionOptionEditor key={option.id} question={question} option={option} tools={tools} />
      ))}
      {options.length === 0 && !isAdding && (
        <Typography variant="body2" color="textSecondary">
          Nenhuma opção cadastrada. Clique em "+ Opção" para adicionar.
        </Typography>
      )}
    </Stack>
  );
}
