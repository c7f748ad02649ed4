/** People as a Portal knows them: an account of the whole platform, and what it is in this Portal. */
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

/** Three generations of the same code; the first that is not empty counts. */
export const identificationCode = {
  codigo_identificacao_local: withAliases(text(), 'codigo_identificacao', 'codigo_identificacao_legado'),
};

/** A node of the team tree in which somebody stands. */
export const operationalLink = record({
  id,
  nome: text(),
  equipe_pai_id: text(null),
  equipe_pai_nome: text(null),
});
export type OperationalLink = Infer<typeof operationalLink>;

/** The same, as a person's own record lists it. */
export const userTeamLink = record({ ...operationalLink.members, principal: flag(), lider: flag() });
export type UserTeamLink = Infer<typeof userTeamLink>;

export const portalUser = record({
  id,
  ...identificationCode,
  nome: text(),
  email: text(),
  telefone: text(),
  /** Whether the person may enter this Portal, as far as it goes by the Portal. */
  portal_ativo: withAliases(flag(true), 'ativo'),
  /** False for somebody who is blocked on the whole platform. */
  global_ativo: flag(true),
  bloqueio_motivo: text(),
  bloqueio_em: text(),
  bloqueado_por_nome: text(),
  bloqueado_por_email: text(),
  senha_configurada: flag(true),
  vinculos_operacionais_resumo: list(operationalLink),
  /** Null where the list is all there is. */
  vinculos_operacionais_total: number(null),
});
export type PortalUser = Infer<typeof portalUser>;

/** What the server sorts the list of users by. */
export type UserSortKey =
  'codigo_identificacao' | 'nome' | 'email' | 'telefone' | 'estrutura' | 'ativo' | 'bloqueio';

/** What the editor sends. The e-mail says whose account it is and never changes here. */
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

/** A profile that somebody holds. */
export const heldProfile = named;
export type HeldProfile = Infer<typeof heldProfile>;

/** Somebody to choose in other areas' lists, inactive people too. */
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
  /** An account without a link to this Portal; a blocked one too. */
  'FOUND_GLOBAL',
  'INACTIVE_LINK',
  /** An inactive link here of a blocked account. */
  'GLOBAL_INACTIVE',
  'ALREADY_LINKED',
  'AMBIGUOUS',
]);
export type UserLookupStatus = Infer<typeof lookupStatus>;

export const userLookup = record({
  status: lookupStatus,
  /** Told for FOUND_GLOBAL and INACTIVE_LINK. */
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

/** A path of these pages; whoever opens it chooses a password. */
export const passwordLink = record({ link: required.text });
