import {
  choice,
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

/** Named set of permissions. Users have the permissions of all their active profiles. */
export const accessProfile = record({
  id,
  nome: text(),
  descricao: text(),
  ativo: flag(true),
  /** Whether this is the administrators' profile, whose name and permissions can't be changed. */
  protegido: flag(),
  permissoes: list(required.text),
  /** Number of active users with this profile. Some servers count inactive ones, too. */
  usuarios_ativos_count: withAliases(number(), 'usuarios'),
});
export type AccessProfile = Infer<typeof accessProfile>;

/** Permission that can be added to the profiles of this Portal. */
export const offeredPermission = record({
  codigo: required.text,
  /** Shown for permissions that the client doesn't know. */
  descricao: text(),
});
export type OfferedPermission = Infer<typeof offeredPermission>;

export type ProfileUsersView = 'VINCULADOS' | 'DISPONIVEIS';

export const profileUser = record({
  id,
  nome: text(),
  email: text(),
  codigo: text(),
  status_portal: choice(['ATIVO', 'INATIVO'], 'INATIVO'),
  bloqueio: choice(['BLOQUEADO'], null),
});
export type ProfileUser = Infer<typeof profileUser>;

/** The profile whose users are listed. The server sends it with each page of the list. */
export const profileOfUserList = record({ perfil: orDefaults(record({ nome: text(), ativo: flag(true) })) });

/** For how many users a batch has really added or removed the profile. */
export const profileBatchResult = record({ alterados: required.number });
