/** Looks up the e-mail of a user who is being added to the Portal. */
import { ApiClient } from '../../../../client/apiClient';
import {
  type UserLookup,
  type UserLookupStatus,
  type UserSave,
  userLookup,
} from '../../../../client/records/people/user';
import { responseData } from '../../../../client/responses';
import { BLOCKED_HERE_TEXT } from '../portalUser';

/**
 * What the dialog says and allows after a lookup. A missing action means that the user can't be
 * added, whether or not isError is set.
 */
interface LookupOutcome {
  message: string;
  isError?: boolean;
  /** Label of the save button. Undefined if the user can't be added. */
  action?: string;
  /** Whether the account already exists. Its name and phone are then read-only, as all Portals share them. */
  hasAccount?: boolean;
}

/**
 * The Record type makes the compiler demand an entry for each status, so a new status can't be
 * left without a message. ALREADY_LINKED has no action but isn't an error either, as there is
 * simply nothing to do.
 */
export const LOOKUP_OUTCOMES: Record<UserLookupStatus, LookupOutcome> = {
  NOT_FOUND: {
    message: 'E-mail não encontrado. Preencha os dados para criar a conta global e vinculá-la a este portal.',
    action: 'Criar usuário e vincular ao portal',
  },
  FOUND_GLOBAL: {
    message:
      'Usuário encontrado no Tovalin. Ao continuar, ele será vinculado a este portal usando a mesma conta de acesso. A senha atual não será alterada.',
    action: 'Vincular usuário ao portal',
    hasAccount: true,
  },
  INACTIVE_LINK: {
    message:
      'Este usuário já existe no Tovalin, mas está inativo neste portal. Você pode reativar o acesso dele.',
    action: 'Reativar usuário neste portal',
    hasAccount: true,
  },
  ALREADY_LINKED: { message: 'Este usuário já está vinculado a este portal.' },
  GLOBAL_INACTIVE: { message: BLOCKED_HERE_TEXT, isError: true },
  AMBIGUOUS: {
    message:
      'Existem usuários duplicados para este e-mail. Regularize o cadastro antes de vincular ao portal.',
    isError: true,
  },
};

/**
 * Passing the e-mail through params leaves the URL encoding to the client, which matters for
 * characters such as "+".
 */
export const lookUpUserByEmail = (email: string) =>
  responseData(ApiClient.get('/usuarios/lookup', { params: { email: email.trim() } }), userLookup);

/**
 * Starts the form from the lookup result. The typed e-mail fills in only if the result has none,
 * and is then trimmed and lowercased. The user starts as active, whatever their earlier state, as
 * adding or reactivating them is the purpose.
 */
export function userFormValuesFromLookup({ user }: UserLookup, typedEmail: string): UserSave {
  return {
    codigo_identificacao: user.codigo_identificacao_local,
    nome: user.nome,
    email: user.email || typedEmail.trim().toLowerCase(),
    telefone: user.telefone,
    ativo: true,
  };
}

const REQUIRED = {
  codigo_identificacao: 'Informe o código.',
  nome: 'Informe o nome.',
  email: 'Informe o e-mail.',
};

export const INCOMPLETE_USER = 'Preencha os campos obrigatórios do usuário.';

/**
 * Returns messages for blank fields only, so an empty object means that nothing is missing. Spaces
 * count as blank: a name of "  " with the other fields filled gives just the message for nome. The
 * phone isn't checked, as it is optional.
 */
export function requiredUserFieldErrors(values: UserSave): Partial<typeof REQUIRED> {
  return Object.fromEntries(
    Object.entries(REQUIRED).filter(([name]) => !values[name as keyof typeof REQUIRED].trim()),
  );
}
