/** Schemas for users of a Portal: the account on the platform, and its settings in this Portal. */
import {
  flag,
  type Infer,
  id,
  list,
  number,
  orDefaults,
  record,
  required,
  text,
  withAliases,
} from '../../../text/data/schema';

/** Identification code under its present and former names. The first that isn't empty counts. */
export const identificationCode = {
  codigo_identificacao_local: withAliases(text(), 'codigo_identificacao', 'codigo_identificacao_legado'),
};

/** Team to which a user belongs. */
export const operationalLink = record({
  id,
  nome: text(),
  equipe_pai_id: text(null),
  equipe_pai_nome: text(null),
});
export type OperationalLink = Infer<typeof operationalLink>;

/** Team of a user, as listed in the user's own record. */
export const userTeamLink = record({ ...operationalLink.members, principal: flag(), lider: flag() });
export type UserTeamLink = Infer<typeof userTeamLink>;

export const portalUser = record({
  id,
  ...identificationCode,
  nome: text(),
  email: text(),
  telefone: text(),
  /** Whether the user may enter this Portal, unless blocked on the whole platform. */
  portal_ativo: withAliases(flag(true), 'ativo'),
  /** False if the user is blocked on the whole platform. */
  global_ativo: flag(true),
  bloqueio_motivo: text(),
  bloqueio_em: text(),
  bloqueado_por_nome: text(),
  bloqueado_por_email: text(),
  senha_configurada: flag(true),
  vinculos_operacionais_resumo: list(operationalLink),
  /** Number of all teams, or null if the list above contains them all. */
  vinculos_operacionais_total: number(null),
});
export type PortalUser = Infer<typeof portalUser>;

/** Columns by which the server can sort the list of users. */
export type UserSortKey =
  'codigo_identificacao' | 'nome' | 'email' | 'telefone' | 'estrutura' | 'ativo' | 'bloqueio';

/** Request body of the user editor. `email` identifies the account and can't be changed. */
export interface UserSave {
  codigo_identificacao: string;
  nome: string;
  email: string;
  telefone: string | null;
  ativo: boolean;
}

const named = record({ id, nome: text() });

export const userFilterOptions = record({ estruturas: list(named) });
export type UserFilterOptions = Infer<typeof userFilterOptions>;

export const assignedProfile = named;
export type AssignedProfile = Infer<typeof assignedProfile>;

/** User in the selection lists of other screens. Includes inactive ones. */
export const userChoice = record({
  id,
  nome: withAliases(text(), 'label', 'email'),
  email: text(),
  ativo: flag(true),
  portal_ativo: flag(true),
  usuario_ativo: flag(true),
});
export type UserChoice = Infer<typeof userChoice>;

const lookupStatus = required.choice([
  /** No account has this e-mail. */
  'NOT_FOUND',
  /** The account has no link to this Portal; it may be blocked. */
  'FOUND_GLOBAL',
  'INACTIVE_LINK',
  /** The account is blocked, and its link to this Portal is inactive. */
  'GLOBAL_INACTIVE',
  'ALREADY_LINKED',
  'AMBIGUOUS',
]);
export type UserLookupStatus = Infer<typeof lookupStatus>;

export const userLookup = record({
  status: lookupStatus,
  /** Only sent for FOUND_GLOBAL and INACTIVE_LINK. */
  user: orDefaults(
    record({
      ...identificationCode,
      nome: text(),
      email: text(),
      telefone: text(),
      global_ativo: flag(true),
    }),
  ),
});
export type UserLookup = Infer<typeof userLookup>;

/** Path of the page on which the user chooses a password. */
export const passwordLink = record({ link: required.text });
