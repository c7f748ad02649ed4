/*
 * Asks for a new password twice, checks it and hands it to the caller to be saved. The form keeps
 * the entries and the error message itself, while the account and the steps after saving or
 * leaving belong to the caller. A rejected save comes back as a message in the form, with the
 * entries kept.
 */
import { Button, Stack } from '@mui/material';
import { type FormEvent, useState } from 'react';
import { errorText } from '../../../client/errors';
import { type Infer, optional, orDefaults, record, text } from '../../../text/data/schema';
import {
  describePasswordPolicy,
  PasswordPolicyCheck,
  passwordRequirements,
} from '../../../text/passwordPolicy';
import { useBusyAction } from '../../core/saving/useBusyAction';
import { FailureMessage } from '../FailureMessage';
import { LabelledInput } from '../LabelledInput';
import { PasswordField } from './PasswordField';

export const invitedAccount = orDefaults(
  record({ email: text(), password_requirements: optional(passwordRequirements) }),
);
/**
 * Derived from the schema above, so the type and the runtime check can't drift apart.
 */
export type InvitedAccount = Infer<typeof invitedAccount>;

interface NewPasswordFormProps {
  /** Null if the link is invalid: the form is then visible, but disabled. */
  account: InvitedAccount | null;
  /**
   * Must return a promise, and reject it if saving fails: the form shows the error from that
   * rejection. After success the form itself doesn't move on.
   */
  onSave: (password: string) => Promise<void>;
  onLeave: () => void;
}

export function NewPasswordForm({ account, onSave, onLeave }: NewPasswordFormProps) {
  const [password, setPassword] = useState('');
  const [repeated, setRepeated] = useState('');
  const [error, setError] = useState('');
  const { busy, run } = useBusyAction();
  // Covers both the invalid link and a running save. The button for leaving is not affected by it.
  const isDisabled = account === null || busy;

  function submit(event: FormEvent) {
    event.preventDefault();
    const [brokenRule] = PasswordPolicyCheck(password, account?.password_requirements);
    // A broken rule is reported before a mismatch. If the first entry meets the rules but the
    // second differs, the mismatch text is set; if both pass, the empty string clears an earlier
    // message and lets the save start.
    const mistake = brokenRule ?? (password === repeated ? '' : 'As senhas informadas não coincidem.');
    setError(mistake);
    if (!mistake) run(() => onSave(password).catch((failure) => setError(errorText(failure))));
  }

  return (
    <>
      <FailureMessage text={error} isWaiting={busy} />
      <Stack component="form" spacing={2.5} onSubmit={submit}>
        <LabelledInput label="E-mail do usuário" value={account?.email ?? ''} disabled />
        <PasswordField
          label="Nova senha"
          autoComplete="new-password"
          required
          autoFocus
          disabled={isDisabled}
          helperText={account ? describePasswordPolicy(account.password_requirements) : undefined}
          value={password}
          onChange={(event) => setPassword(event.target.value)}
        />
        <PasswordField
          label="Confirmar nova senha"
          autoComplete="new-password"
          required
          disabled={isDisabled}
          value={repeated}
          onChange={(event) => setRepeated(event.target.value)}
        />
        <Button type="submit" variant="contained" size="large" disabled={isDisabled}>
          {busy ? 'Gravando nova senha...' : 'Definir Senha'}
        </Button>
        <Button onClick={onLeave}>Voltar ao Login</Button>
      </Stack>
    </>
  );
}
