/*
 * Collects the values of a new conditional rule and creates it on submit. `useUnsavedEdits` holds
 * the values and tracks invalid fields, while `useOptionOrRuleCreation` does the sending. The two
 * are joined by a small editing object that is handed to the shared rule fields, so each change
 * reaches both hooks.
 */
import { Button, Paper, Stack, TextField, Typography } from '@mui/material';
import { useState } from 'react';
import type { FormQuestion } from '../../../../../../form/records/formRecords';
import { useUnsavedEdits } from '../../../../../core/saving/edits/useUnsavedEdits';
import { createSubmitHandler } from '../../../../../core/widgets/forms/createSubmitHandler';
import { InvalidFieldsProvider } from '../../../../../core/widgets/forms/invalidFields/InvalidFields';
import { prepareRuleCreation } from '../../../actions/partCreators';
import { createFieldPropBuilders } from '../../createFieldPropBuilders';
import { type PanelTools, useDirtyRegistration } from '../../panelTools';
import { useOptionOrRuleCreation } from '../useOptionOrRuleCreation';
import { ConditionalRuleFields } from './ConditionalRuleFields';
import { buildEmptyRule, buildRuleRequest, isRuleComplete } from './ruleValues';

interface NewRuleFormProps {
  source: FormQuestion;
  tools: PanelTools;
  onClose: () => void;
}

export function NewRuleForm({ source, tools, onClose }: NewRuleFormProps) {
  const { data, disabled, execute, onDirtyChange } = tools;
  // The initializer runs once, so the starting rule stays the same object on later renders, even
  // if `source` changes.
  const [start] = useState(() => buildEmptyRule(source));
  const { values, dirty, invalidFields, change } = useUnsavedEdits(start);
  // Whether invalid fields exist is passed beside the values, as input that cannot be read may
  // leave the values unchanged.
  const { areSent, createPart, edit } = useOptionOrRuleCreation(
    [values, invalidFields.exist],
    execute,
    onClose,
  );
  // Fields must use this object rather than the hook's own `change`, or `edit` would not be
  // called.
  const editing = {
    values,
    disabled,
    // Inside the method, `change` means the function from `useUnsavedEdits`. A method is not in
    // scope under its own name, so this does not call itself.
    change(changed: Partial<typeof values>) {
      change(changed);
      edit();
    },
  };
  const { optionalText } = createFieldPropBuilders(editing);
  // The rule has no id yet, so the question's id makes the key unique among new rules.
  useDirtyRegistration(`rule:new:${source.id}`, dirty, areSent, onDirtyChange);

  function create() {
    // The submit button checks only whether the values are complete, so invalid input has to be
    // caught here. When `focusFirst` returns a truthy result, nothing is sent.
    if (!invalidFields.focusFirst())
      void createPart(() => prepareRuleCreation(source.id, buildRuleRequest(values)));
  }

  return (
    <Paper
      variant="outlined"
      component="form"
      noValidate
      onSubmit={createSubmitHandler(create)}
      sx={{ p: 1.5 }}
    >
      <Typography variant="subtitle2" component="h4" sx={{ mb: 1.5 }}>
        Nova Regra Condicional
      </Typography>
      <Stack spacing={1.5}>
        <TextField
          {...optionalText('nome')}
          autoFocus
          size="small"
          label="Nome da regra"
          placeholder="Ex: Exibir campo complementar"
        />
        <TextField
          {...optionalText('descricao')}
          size="small"
          multiline
          minRows={2}
          label="Descrição (opcional)"
        />
        <InvalidFieldsProvider invalidFields={invalidFields}>
          <ConditionalRuleFields editing={editing} source={source} data={data} />
        </InvalidFieldsProvider>
        <Stack direction="row" spacing={1} sx={{ justifyContent: 'end' }}>
          <Button disabled={disabled} onClick={onClose}>
            Cancelar
          </Button>
          <Button
            type="submit"
            variant="contained"
            disabled={disabled || !isRuleComplete(data, source, values)}
          >
            Criar regra
          </Button>
        </Stack>
      </Stack>
    </Paper>
  );
}
