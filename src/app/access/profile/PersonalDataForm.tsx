/*
 * Edits the user's name and phone and shows the e-mail read-only. The inputs show the saved
 * profile with the user's edits on top, and the edits are kept apart so that a save can lay them
 * over a freshly read profile. After a successful request, save updates the session and the cached
 * profile, and then drops the edits. If a step fails before that, the edits remain and can be
 * submitted again.
 */
import { Box, Button, Paper, Stack, TextField, Typography } from '@mui/material';
import { useState } from 'react';
import { ApiClient } from '../../../client/apiClient';
import { type Profile, profile } from '../../../client/records/account';
import { optionalResponseData } from '../../../client/responses';
import { rejectIfSessionReplaced } from '../../../client/session/requestSession';
import { useProtectedExit } from '../../core/exit/useProtectedExit';
import { useUnsavedEdits } from '../../core/saving/edits/useUnsavedEdits';
import { waitForDataBeforeSave } from '../../core/saving/refetchBeforeSave';
import { useFormSubmit } from '../../core/saving/useFormSubmit';
import { firstInvalidField } from '../../core/widgets/forms/focusFormField';
import { showSuccessNotice } from '../../core/widgets/notices/notice';
import { readOwnProfile, useUpdateCachedProfile } from './ownProfile';

/**
 * All members are strings because they feed text inputs; a phone that is null in the profile is ''
 * here.
 */
type PersonalData = Record<'nome' | 'email' | 'telefone', string>;

const personalDataOf = ({ nome, email, telefone }: Profile): PersonalData => ({
  nome,
  email,
  telefone: telefone ?? '',
});

export function PersonalDataForm({ profile: saved }: { profile: Profile }) {
  // overwrites only edited fields, as an administrator may change the others meanwhile
  const form = useUnsavedEdits(personalDataOf(saved));
  const { values, edits, dirty, change, areSent, trackSave, send, discardEdits } = form;
  const [errors, setErrors] = useState<Partial<PersonalData>>({});
  const applyChanges = useUpdateCachedProfile();
  // validate runs on the submitted values and returns the first invalid field; save is wrapped in
  // trackSave, so that areSent can tell the exit protection about edits on their way.
  const { busy, submit } = useFormSubmit({
    validate,
    incompleteText: 'Preencha os campos obrigatórios dos dados pessoais.',
    onSave: () => trackSave(save),
  });
  const exit = useProtectedExit({ enabled: dirty, isSending: areSent });

  function validate() {
    // A value made of spaces counts as empty. The phone isn't checked, as it is optional.
    const found = {
      nome: values.nome.trim() ? undefined : 'Informe o nome.',
      email: values.email.trim() ? undefined : 'Informe o e-mail.',
    };
    setErrors(found);
    return firstInvalidField(['nome', 'email'], found);
  }

  async function save() {
    // The order of the spreads matters. If the form shows an old name, an administrator has since
    // changed it to "Ana Lima" and the user edited only the phone, the request carries "Ana Lima"
    // and the new phone.
    const changed = { ...personalDataOf(await waitForDataBeforeSave(readOwnProfile())), ...edits };
    // Reverses the mapping of personalDataOf: a phone cleared to '' is sent as null.
    const data = { ...changed, telefone: changed.telefone || null };
    // The response may be empty, hence the optional access below. This `saved` shadows the prop of
    // the same name, which still holds the profile from before the request.
    const saved = await send(() =>
      optionalResponseData(rejectIfSessionReplaced(ApiClient.put('/auth/me', data)), profile),
    );
    // members missing in the response have the values that were sent
    applyChanges({
      nome: saved?.nome || data.nome,
      email: saved?.email || data.email,
      telefone: saved?.telefone ?? data.telefone,
    });
    // Comes after applyChanges, so that the inputs fall back to the new profile; the other way
    // round they could briefly show the old values.
    discardEdits();
    showSuccessNotice('Dados atualizados com sucesso.');
  }

  return (
    <Paper variant="outlined" sx={{ p: { xs: 2, sm: 3 } }}>
      <Stack component="form" noValidate onSubmit={submit} spacing={2.5}>
        <Typography component="h2" variant="h6">
          Informações cadastrais
        </Typography>
        <TextField
          data-form-field="nome"
          label="Nome"
          required
          autoComplete="name"
          value={values.nome}
          error={Boolean(errors.nome)}
          helperText={errors.nome}
          onChange={({ target }) => {
            // Passes just this field, so that the others don't count as edited and keep following
            // the saved profile.
            change({ nome: target.value });
            setErrors({ ...errors, nome: undefined });
          }}
        />
        <TextField
          data-form-field="email"
          label="E-mail"
          required
          type="email"
          value={values.email}
          error={Boolean(errors.email)}
          helperText="Alteração disponível ao Proprietário em Plataforma → Usuários Globais."
          slotProps={{ htmlInput: { readOnly: true } }}
        />
        <TextField
          label="Telefone"
          type="tel"
          autoComplete="tel"
          value={values.telefone}
          onChange={({ target }) => change({ telefone: target.value })}
        />
        <Box sx={{ display: 'flex', justifyContent: 'flex-end' }}>
          <Button type="submit" variant="contained" disabled={busy}>
            {busy ? 'Salvando...' : 'Salvar dados'}
          </Button>
        </Box>
      </Stack>
      {exit.dialog}
    </Paper>
  );
}
