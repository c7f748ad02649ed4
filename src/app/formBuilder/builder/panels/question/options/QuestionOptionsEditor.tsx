/*
 * Lists the answer options of a question, each with its own editor, and opens a form for a new one
 * on request. The rows come from `useEditableRows` rather than straight from the question, and
 * each row brings the remaining props of its editor along. A warning appears when the question
 * needs an active option and has none.
 */
import { Alert, Stack, Typography } from '@mui/material';
import { useState } from 'react';
import { isActiveItem } from '../../../../../../form/formItems';
import { answerValueFieldOf } from '../../../../../../form/questionTypes';
import type { FormQuestion } from '../../../../../../form/records/formRecords';
import { ignorePressesOnMovedRows } from '../../../../../core/presses/unseenContent';
import type { PanelTools } from '../../panelTools';
import { EditableListHeader } from '../EditableListHeader';
import { useEditableRows } from '../useEditableRows';
import { NewOptionForm } from './NewOptionForm';
import { QuestionOptionEditor } from './QuestionOptionEditor';

interface QuestionOptionsEditorProps {
  question: FormQuestion;
  tools: PanelTools;
}

/** Each option is saved separately, not with the question. */
export function QuestionOptionsEditor({ question, tools }: QuestionOptionsEditorProps) {
  // A single flag, so at most one new option form is open at a time.
  const [isAdding, setIsAdding] = useState(false);
  const { options } = question;
  // The title counts `options`, while the list and the notice for an empty list go by these rows.
  const rows = useEditableRows(options, tools);
  // Yes-or-no questions are exempt, and so are inactive ones. With three options that are all
  // inactive, the warning still shows; it looks at `options`, so edits not yet saved do not count.
  const needsOption = isActiveItem(question) && answerValueFieldOf(question) !== 'valor_booleano';
  return (
    <Stack ref={ignorePressesOnMovedRows} spacing={1.5}>
      <EditableListHeader
        title={`Opções de Resposta (${options.length})`}
        addText="Opção"
        canAdd={!tools.disabled}
        isAdding={isAdding}
        onAdd={() => setIsAdding(true)}
      />
      {isAdding && <NewOptionForm question={question} tools={tools} onClose={() => setIsAdding(false)} />}
      {rows.map(({ row, ...kept }) => (
        <QuestionOptionEditor key={row.id} question={question} option={row} {...kept} />
      ))}
      {rows.length === 0 && !isAdding && (
        <Typography variant="body2" color="textSecondary">
          Nenhuma opção cadastrada. Clique em "+ Opção" para adicionar.
        </Typography>
      )}
      {needsOption && !options.some(isActiveItem) && (
        <Alert severity="warning">
          Sem uma opção ativa, ninguém consegue responder, e o formulário inteiro não pode ser preenchido sem
          conexão. Se a pergunta for obrigatória, também não é possível finalizar.
        </Alert>
      )}
    </Stack>
  );
}
