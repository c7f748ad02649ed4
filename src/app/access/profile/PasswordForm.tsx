/*
 * Lets the signed-in user change the password and then signs them out. Submitting runs validate
 * and, if no field is invalid, changePassword, which sends the request and passes any error to
 * handleFailure. Because a request without a response may still have changed the password,
 * handleFailure reads the profile to find out, and a ref carries the doubt over to the next
 * attempt. The typed values also control the exit protection, which is on while they differ from
 * the empty form.
 */
import { Alert, Box, Button, Paper, Stack, TextField, Typography } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import { isCancel } from 'axios';
import { useRef, useState } from 'react';
import { ApiClient } from '../../../client/apiClient';
import { errorText } from '../../../client/errors';
import { mayRequestHaveSucceeded } from '../../../client/mayRequestHaveSucceeded';
import { responseData } from '../../../client/responses';
import { rejectIfSessionReplaced } from '../../../client/session/requestSession';
import { SessionStore } from '../../../client/session/sessionStore';
import { passwordRequirements } from '../../../text/passwordPolicy';
import { cacheKeys } from '../../core/cacheKeys';
import { useProtectedExit } from '../../core/exit/useProtectedExit';
import { isFormDirty } from '../../core/saving/edits/edits';
import { useSentEditsTracking } from '../../core/saving/edits/useSentEditsTracking';
import { useFormSubmit } from '../../core/saving/useFormSubmit';
import { confirmLeavingWithUnsentWork } from '../../core/session/leaving/confirmLeavingWithUnsentWork';
import { firstInvalidField } from '../../core/widgets/forms/focusFormField';
import { showErrorNotice, showFailure, showSuccessNotice } from '../../core/widgets/notices/notice';
import { readOwnProfile } from './ownProfile';
import {
  clearFieldError,
  EMPTY_PASSWORD_CHANGE,
  PASSWORD_FIELDS,
  type PasswordErrors,
  passwordHelperTexts,
  validatePasswordChange,
} from './passwordChange';
import { useLogoutWithoutConfirmation } from './useLogoutWithoutConfirmation';

/** How long the success message is visible before the user is signed out. */
const LOGOUT_NOTICE_MS = 1000;

const PASSWORD_MAY_BE_CHANGED = 'A tentativa que ficou sem resposta pode já ter alterado sua senha.';

export function PasswordForm() {
  const [values, setValues] = useState(EMPTY_PASSWORD_CHANGE);
  // The requirements are undefined until the query has succeeded; validation and helper texts
  // accept that, so the form can be used meanwhile.
  const { data: requirements } = useQuery({
    queryKey: [...cacheKeys.passwordRequirements, 'identity'],
    queryFn: ({ signal }) =>
      responseData(ApiClient.get('/auth/me/password-requirements', { signal }), passwordRequirements),
  });
  // Holds errors from the last submission only. Errors found while typing are derived on each
  // render and never stored here.
  const [errors, setErrors] = useState<PasswordErrors>({});
  const { areSent, trackSave } = useSentEditsTracking(values);
  const { busy, submit } = useFormSubmit({ validate, onSave: () => trackSave(changePassword) });
  const exit = useProtectedExit({ enabled: isFormDirty(EMPTY_PASSWORD_CHANGE, values), isSending: areSent });
  const logoutWithoutConfirmation = useLogoutWithoutConfirmation();
  /** Whether a response got lost, so that the new password may already be valid. */
  const mayBeChanged = useRef(false);
  // For each field, an error from the last submission comes first, then one found in the current
  // text, then the hint.
  const texts = passwordHelperTexts(values, errors, requirements);

  function validate() {
    const found = validatePasswordChange(values, requirements);
    // The names are passed in display order, so with an empty current password and a wrong
    // confirmation the current password counts as the first invalid field.
    const invalid = firstInvalidField(
      PASSWORD_FIELDS.map(({ name }) => name),
      found,
    );
    // Stored even if nothing is wrong, which removes the errors of an earlier submission.
    setErrors(found);
    if (invalid) showErrorNotice('Revise os campos de senha destacados.');
    return invalid;
  }

  /**
   * After a lost response, reads the profile to find out what happened: changing the password ends all sessions, so if
   * this one still works, the password is unchanged.
   */
  async function handleFailure(failure: unknown) {
    // The ref is tested too, because a clear refusal now doesn't settle what an earlier lost
    // attempt did.
    if (mayBeChanged.current || mayRequestHaveSucceeded(failure)) {
      // Both outcomes become a boolean, so this await can't throw. Example: attempt 1 is lost and
      // the profile can't be read either, which gives true; attempt 2 is refused but the profile
      // is read, which gives false and shows the plain failure.
      mayBeChanged.current = await readOwnProfile().then(
        () => false,
        () => true,
      );
    }
    // Must follow the profile read, during which the session may have ended. With no session left,
    // the user is signed out instead of being shown an error on a form that can no longer work.
    if (mayBeChanged.current && SessionStore.get() === null) {
      await logoutWithoutConfirmation({ sessionEnded: true, newPassword: true });
    } else if (mayBeChanged.current && !isCancel(failure)) {
      // Reached when the doubt remains but a session is still stored: the profile may have failed
      // to load for another reason, so the text says only that the password may have changed.
      showErrorNotice(`${errorText(failure)} ${PASSWORD_MAY_BE_CHANGED}`);
    } else showFailure(failure);
  }

  async function changePassword() {
    // Compares the exact strings, so a difference in case is enough to pass. This is a notice
    // rather than a field error, and the values stay in the form.
    if (values.senha_atual === values.nova_senha) {
      showErrorNotice('A nova senha deve ser diferente da senha atual.');
      return;
    }
    // Asked before the request, since a successful change leads to the sign-out and the user could
    // no longer turn back.
    if (!(await confirmLeavingWithUnsentWork())) return;
    try {
      await rejectIfSessionReplaced(ApiClient.put('/auth/me/password', values));
    } catch (failure) {
      await handleFailure(failure);
      return;
    }
    // Done only after success, so a failed attempt keeps what was typed. The empty values also
    // switch off the exit protection before the sign-out.
    setValues(EMPTY_PASSWORD_CHANGE);
    showSuccessNotice('Senha alterada com sucesso. Você será desconectado para entrar com a nova senha.');
    await new Promise((resolve) => setTimeout(resolve, LOGOUT_NOTICE_MS));
    await logoutWithoutConfirmation();
  }

  return (
    <Paper variant="outlined" sx={{ maxWidth: 640, p: { xs: 2, sm: 3 } }}>
      <Stack component="form" noValidate onSubmit={submit} spacing={2.5}>
        <Typography component="h2" variant="h6">
          Alterar senha
        </Typography>
        <Alert severity="info">
          Ao alterar sua senha, você será desconectado deste dispositivo e todas as suas sessões ativas serão
          encerradas. Você precisará entrar novamente com a nova senha.
        </Alert>
        {PASSWORD_FIELDS.map(({ name, label }) => (
          <TextField
            key={name}
            data-form-field={name}
            type="password"
            label={label}
            autoComplete={name === 'senha_atual' ? 'current-password' : 'new-password'}
            value={values[name]}
            error={texts[name].isError}
            helperText={texts[name].text}
            onChange={({ target }) => {
              setValues({ ...values, [name]: target.value });
              // Uses the errors of the last submission; typing in the new password also drops the
              // error of the confirmation.
              setErrors(clearFieldError(errors, name));
            }}
          />
        ))}
        <Box sx={{ display: 'flex', justifyContent: 'flex-end' }}>
          <Button type="submit" variant="contained" disabled={busy}>
            {busy ? 'Alterando...' : 'Alterar senha'}
          </Button>
        </Box>
      </Stack>
      {exit.dialog}
    </Paper>
  );
}
