/*
 * Adds a user in two steps within one dialog. The first step looks up the e-mail; the outcome then
 * decides the message, whether the account fields are shown and whether saving is possible. The
 * same save button serves both steps, so validation, button text and the save handler all depend
 * on whether a lookup result is present.
 */
import { Alert, TextField, Typography } from '@mui/material';
import { useState } from 'react';
import type { UserLookup, UserSave } from '../../../../client/records/people/user';
import { isFormDirty } from '../../../core/saving/edits/edits';
import { useRecordForm } from '../../../core/saving/edits/useRecordForm';
import { EditorDialog } from '../../../core/widgets/dialogs/EditorDialog';
import { SwitchWithHelp } from '../../../core/widgets/forms/fields/SwitchWithHelp';
import { isBlockedOnPlatform } from '../portalUser';
import { AssignedProfiles } from './AssignedProfiles';
import { UserAccountFields } from './UserAccountFields';
import {
  INCOMPLETE_USER,
  LOOKUP_OUTCOMES,
  lookUpUserByEmail,
  requiredUserFieldErrors,
  userFormValuesFromLookup,
} from './userLookup';

interface AddUserDialogProps {
  onClose: () => void;
  /**
   * isReturning is true if the lookup found an inactive link to this portal, so that the caller
   * can tell a return from a new user.
   */
  onSave: (user: UserSave, isReturning: boolean) => unknown;
}

const NO_EMAIL = 'Informe o e-mail do usuário.';

/** Adds a user to the Portal. It asks for the e-mail first, as most users have an account. */
export function AddUserDialog({ onClose, onSave }: AddUserDialogProps) {
  const [lookup, setLookup] = useState<UserLookup | null>(null);
  // Null until the lookup is done. An outcome without an action can't be saved: its message is
  // shown, but no fields.
  const outcome = lookup && LOOKUP_OUTCOMES[lookup.status];
  const form = useRecordForm<UserSave>(
    { codigo_identificacao: '', nome: '', email: '', telefone: '', ativo: true },
    (values) => {
      if (lookup) return requiredUserFieldErrors(values);
      // Spaces alone count as missing. In this step the other fields aren't checked, as they
      // aren't visible yet.
      return values.email.trim() ? {} : { email: NO_EMAIL };
    },
  );

  // values don't count as edits if the lookup has filled them in, or if they can't be saved
  const hasEdits =
    lookup !== null &&
    outcome?.action !== undefined &&
    isFormDirty(userFormValuesFromLookup(lookup, form.values.email), form.values);

  async function lookUp(email: string) {
    const found = await lookUpUserByEmail(email);
    // Fills the form with the same function that hasEdits compares against, so a form just filled
    // in doesn't count as edited. If the lookup fails, neither this nor the next line runs, and
    // the dialog stays at the e-mail step.
    form.change(userFormValuesFromLookup(found, email));
    setLookup(found);
  }

  // Without an outcome the button says “Continuar” and starts the lookup. For an outcome without
  // an action it borrows the text of NOT_FOUND, but is disabled by canSave.
  return (
    <EditorDialog
      title="Adicionar usuário ao portal"
      step={lookup?.status}
      {...form.editor((values) =>
        lookup ? onSave(values, lookup.status === 'INACTIVE_LINK') : lookUp(values.email),
      )}
      incompleteText={lookup ? INCOMPLETE_USER : NO_EMAIL}
      dirty={hasEdits}
      busyText={lookup ? undefined : 'Verificando...'}
      saveText={outcome ? (outcome.action ?? LOOKUP_OUTCOMES.NOT_FOUND.action) : 'Continuar'}
      canSave={!outcome || outcome.action !== undefined}
      onClose={onClose}
    >
      {!outcome && (
        <>
          <Typography>
            Informe o e-mail para verificar se a pessoa já possui uma conta global no Tovalin.
          </Typography>
          <TextField
            {...form.field('email')}
            fullWidth
            required
            type="email"
            autoComplete="off"
            label="E-mail"
          />
        </>
      )}
      {outcome && (
        <Alert
          severity={outcome.isError ? 'error' : 'info'}
          // takes the initial focus if all fields are filled: a second Enter would add a user who wasn't seen yet
          tabIndex={lookup?.status === 'INACTIVE_LINK' ? 0 : undefined}
        >
          {outcome.message}
        </Alert>
      )}
      {lookup && isBlockedOnPlatform(lookup.user) && !outcome?.isError && (
        <Alert severity="warning">
          Usuário bloqueado na plataforma. Este usuário pode ser vinculado ou ativado neste portal, mas não
          pode acessar o sistema enquanto estiver bloqueado na plataforma.
        </Alert>
      )}
      {outcome?.action && (
        <>
          <UserAccountFields form={form} isAccountFixed={outcome.hasAccount} />
          {/* the server restores the former profiles of an inactive user */}
          {lookup?.status !== 'INACTIVE_LINK' && <AssignedProfiles profiles={[]} />}
          <SwitchWithHelp {...form.flag('ativo')} label="Ativo no portal" />
        </>
      )}
    </EditorDialog>
  );
}
