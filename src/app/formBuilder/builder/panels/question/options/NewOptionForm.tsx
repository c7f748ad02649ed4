/*
 * Collects the text of a new answer option and creates the option on submit. The text, `execute`
 * and `onClose` go into `useOptionOrRuleCreation`, whose `createPart` does the sending. The
 * trimmed text decides both whether the form counts as dirty and whether it can be submitted.
 */
import { Button, Paper, Stack, TextField, Typography } from '@mui/material';
import { useState } from 'react';
import { nextOrder } from '../../../../../../form/authoring/structure';
import type { FormQuestion } from '../../../../../../form/records/formRecords';
import { createSubmitHandler } from '../../../../../core/widgets/forms/createSubmitHandler';
import { prepareOptionCreation } from '../../../actions/partCreators';
import { type PanelTools, useDirtyRegistration } from '../../panelTools';
import { useOptionOrRuleCreation } from '../useOptionOrRuleCreation';

interface NewOptionFormProps {
  question: FormQuestion;
  tools: PanelTools;
  onClose: () => void;
}

export function NewOptionForm({ question, tools, onClose }: NewOptionFormProps) {
  const { disabled, execute, onDirtyChange } = tools;
  const [text, setText] = useState('');
  const { areSent, createPart, edit } = useOptionOrRuleCreation(text, execute, onClose);
  // An empty result also stops the Enter key, because browsers do not submit a form whose submit
  // button is disabled.
  const descricao = text.trim();
  // The option has no id yet, so the key is built from the question's id.
  useDirtyRegistration(`option:new:${question.id}`, descricao !== '', areSent, onDirtyChange);

  // `nextOrder` gets the options handed to the callback, not those of the `question` prop this
  // render captured. The new option starts active and with no points.
  const add = () =>
    createPart(() =>
      prepareOptionCreation(question.id, ({ options }) => ({
        descricao,
        ordem: nextOrder(options),
        pontuacao: 0,
        ativa: true,
      })),
    );

  return (
    <Paper
      variant="outlined"
      component="form"
      noValidate
      onSubmit={createSubmitHandler(add)}
      onKeyDown={(event) => {
        if (event.key !== 'Escape') return;
        // otherwise Escape would also close the drawer around the form
        event.stopPropagation();
        // Like the cancel button, this drops the typed text, since it lives only in this form's
        // state.
        onClose();
      }}
      sx={{ p: 1.5 }}
    >
      <Typography variant="subtitle2" component="h4" sx={{ mb: 1.5 }}>
        Nova Opção
      </Typography>
      <TextField
        autoFocus
        fullWidth
        size="small"
        label="Descrição da nova opção"
        disabled={disabled}
        value={text}
        onChange={({ target }) => {
          setText(target.value);
          // The field needs `setText`, while `edit` reports the change to the creation hook.
          edit();
        }}
      />
      <Stack direction="row" spacing={1} sx={{ mt: 1, justifyContent: 'end' }}>
        <Button disabled={disabled} onClick={onClose}>
          Cancelar
        </Button>
        <Button type="submit" variant="contained" disabled={disabled || descricao === ''}>
          Adicionar
        </Button>
      </Stack>
    </Paper>
  );
}
