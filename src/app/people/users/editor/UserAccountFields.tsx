/*
 * Renders the four account inputs of a user form, with values and handlers supplied by the
 * caller's form object. The e-mail is read-only in each case, while the code stays editable even
 * for an existing account.
 */
import { TextField } from '@mui/material';
import type { UserSave } from '../../../../client/records/people/user';
import type { useRecordForm } from '../../../core/saving/edits/useRecordForm';

interface UserAccountFieldsProps {
  form: Pick<ReturnType<typeof useRecordForm<UserSave>>, 'field'>;
  /** Whether the account already exists. Its name and phone are then read-only, as all Portals share them. */
  isAccountFixed?: boolean;
}

export function UserAccountFields({ form, isAccountFixed = false }: UserAccountFieldsProps) {
  // Spread after form.field, so its slotProps replaces one from the field. Undefined spreads to
  // nothing and leaves the inputs editable.
  const account = isAccountFixed ? READ_ONLY : undefined;
  return (
    <>
      <TextField
        {...form.field('codigo_identificacao', 'Código usado para identificar este usuário.')}
        fullWidth
        required
        label="Código"
      />
      <TextField {...form.field('nome')} {...account} fullWidth required label="Nome" />
      <TextField {...form.field('email')} {...READ_ONLY} fullWidth required label="E-mail" />
      <TextField {...form.field('telefone')} {...account} fullWidth type="tel" label="Telefone" />
    </>
  );
}

/**
 * Read-only inputs can still be focused and copied from, unlike disabled ones.
 */
const READ_ONLY = { slotProps: { htmlInput: { readOnly: true } } };
