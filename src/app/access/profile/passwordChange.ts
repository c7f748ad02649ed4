/** Validation and helper texts for the form that changes the password. */
import {
  describePasswordPolicy,
  PasswordPolicyCheck,
  type PasswordRequirements,
} from '../../../text/passwordPolicy';

export interface PasswordChange {
  senha_atual: string;
  nova_senha: string;
  confirmar_nova_senha: string;
}

type PasswordField = keyof PasswordChange;
export type PasswordErrors = Partial<Record<PasswordField, string>>;

/** Fields in the order in which the form shows them. */
export const PASSWORD_FIELDS: { name: PasswordField; label: string }[] = [
  { name: 'senha_atual', label: 'Senha atual' },
  { name: 'nova_senha', label: 'Nova senha' },
  { name: 'confirmar_nova_senha', label: 'Confirmar nova senha' },
];

export const EMPTY_PASSWORD_CHANGE: PasswordChange = {
  senha_atual: '',
  nova_senha: '',
  confirmar_nova_senha: '',
};

const DIFFERENT_CONFIRMATION = 'A confirmação não confere com a nova senha.';

/** Validates only the fields that aren't empty, while the user types. */
function validateFilledPasswordFields(
  { nova_senha, confirmar_nova_senha }: PasswordChange,
  requirements: PasswordRequirements | undefined,
): PasswordErrors {
  return {
    nova_senha: nova_senha ? PasswordPolicyCheck(nova_senha, requirements)[0] : undefined,
    confirmar_nova_senha:
      confirmar_nova_senha && confirmar_nova_senha !== nova_senha ? DIFFERENT_CONFIRMATION : undefined,
  };
}

/** Validates all fields when the form is submitted. */
export function validatePasswordChange(
  values: PasswordChange,
  requirements: PasswordRequirements | undefined,
): PasswordErrors {
  return {
    ...validateFilledPasswordFields(values, requirements),
    ...(!values.senha_atual && { senha_atual: 'Informe a senha atual.' }),
    ...(!values.nova_senha && { nova_senha: 'Informe a nova senha.' }),
    ...(!values.confirmar_nova_senha && { confirmar_nova_senha: 'Confirme a nova senha.' }),
  };
}

/** Text below each field: its error, otherwise a hint. */
export function passwordHelperTexts(
  values: PasswordChange,
  submitted: PasswordErrors,
  requirements: PasswordRequirements | undefined,
): Record<PasswordField, { text: string; isError: boolean }> {
  const typing = validateFilledPasswordFields(values, requirements);
  const textOf = (field: PasswordField, hint: string) => {
    const error = submitted[field] ?? typing[field];
    return { text: error ?? hint, isError: error !== undefined };
  };
  return {
    senha_atual: textOf('senha_atual', 'Informe sua senha atual.'),
    nova_senha: textOf('nova_senha', describePasswordPolicy(requirements)),
    confirmar_nova_senha: textOf('confirmar_nova_senha', 'Repita exatamente a nova senha.'),
  };
}

/** Removes the error of a field in which the user has typed. */
export function clearFieldError(errors: PasswordErrors, field: PasswordField): PasswordErrors {
  return {
    ...errors,
    [field]: undefined,
    // also clears the error of the confirmation, which was compared with the former password
    ...(field === 'nova_senha' && { confirmar_nova_senha: undefined }),
  };
}
