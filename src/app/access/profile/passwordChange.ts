/** What the form for a new password says under its fields, while people type and after they have sent it. */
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

/** In the order in which the form shows them. */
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

/** What is wrong with fields that hold something. */
function typingErrors(
  { nova_senha, confirmar_nova_senha }: PasswordChange,
  requirements: PasswordRequirements | undefined,
): PasswordErrors {
  return {
    nova_senha: nova_senha ? PasswordPolicyCheck(nova_senha, requirements)[0] : undefined,
    confirmar_nova_senha:
      confirmar_nova_senha && confirmar_nova_senha !== nova_senha ? DIFFERENT_CONFIRMATION : undefined,
  };
}

/** Why the form cannot be sent as it is. */
export function passwordErrors(
  values: PasswordChange,
  requirements: PasswordRequirements | undefined,
): PasswordErrors {
  return {
    ...typingErrors(values, requirements),
    ...(!values.senha_atual && { senha_atual: 'Informe a senha atual.' }),
    ...(!values.nova_senha && { nova_senha: 'Informe a nova senha.' }),
    ...(!values.confirmar_nova_senha && { confirmar_nova_senha: 'Confirme a nova senha.' }),
  };
}

/** The line under each field: what is wrong with it, else what belongs there. */
export function passwordFieldTexts(
  values: PasswordChange,
  submitted: PasswordErrors,
  requirements: PasswordRequirements | undefined,
): Record<PasswordField, { text: string; isError: boolean }> {
  const typing = typingErrors(values, requirements);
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

/** The errors that still hold once somebody has typed in a field. */
export function errorsAfterTyping(errors: PasswordErrors, field: PasswordField): PasswordErrors {
  return {
    ...errors,
    [field]: undefined,
    // it was compared with the new password as it was
    ...(field === 'nova_senha' && { confirmar_nova_senha: undefined }),
  };
}
