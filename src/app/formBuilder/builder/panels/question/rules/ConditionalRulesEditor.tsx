/*
 * Lists the conditional rules of a question, each with its own editor, and opens a form for a new
 * one on request. Adding is blocked until the question offers something to compare with, but rules
 * that already exist are listed regardless.
 */
import { Alert, Stack, Typography } from '@mui/material';
import { useState } from 'react';
import type { FormQuestion } from '../../../../../../form/records/formRecords';
import { ignorePressesOnMovedRows } from '../../../../../core/presses/unseenContent';
import type { PanelTools } from '../../panelTools';
import { EditableListHeader } from '../EditableListHeader';
import { useEditableRows } from '../useEditableRows';
import { ConditionalRuleEditor } from './ConditionalRuleEditor';
import { NewRuleForm } from './NewRuleForm';
import { hasNumericAnswer } from './ruleValues';

interface ConditionalRulesEditorProps {
  question: FormQuestion;
  tools: PanelTools;
}

/** Edits how an answer shows, hides or requires other parts of the form. Each rule is saved separately. */
export function ConditionalRulesEditor({ question, tools }: ConditionalRulesEditorProps) {
  // Lives only in this component, so the new rule form closes when the editor is unmounted.
  const [isAdding, setIsAdding] = useState(false);
  const { rules, options } = question;
  // A rule without a name is titled by its place among these rows, so its number can change when
  // an earlier row disappears.
  const rows = useEditableRows(rules, tools);
  // A numeric answer can be compared without options; other questions need at least one. Inactive
  // options count too, because only the length is checked.
  const canHaveRules = hasNumericAnswer(question) || options.length > 0;

  return (
    <Stack ref={ignorePressesOnMovedRows} spacing={1.5}>
      <EditableListHeader
        title={`Regras Condicionais (${rules.length})`}
        addText="Regra"
        canAdd={!tools.disabled && canHaveRules}
        isAdding={isAdding}
        onAdd={() => setIsAdding(true)}
      />
      {!canHaveRules && (
        <Alert severity="info">
          Para criar regras condicionais em perguntas com opções, adicione primeiro as opções na aba "Opções".
        </Alert>
      )}
      {isAdding && <NewRuleForm source={question} tools={tools} onClose={() => setIsAdding(false)} />}
      {rows.map(({ row, ...kept }, index) => (
        <ConditionalRuleEditor key={row.id} rule={row} number={index + 1} source={question} {...kept} />
      ))}
      {rows.length === 0 && !isAdding && (
        <Typography variant="body2" color="textSecondary">
          Nenhuma regra condicional cadastrada para esta pergunta.
        </Typography>
      )}
    </Stack>
  );
}
