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

/** Named sets of permission codes; people may do what the active profiles that they hold allow. */
export const accessProfile = record({
  id,
  nome: text(),
  descricao: text(),
  ativo: flag(true),
  /** The administrators' own profile: neither its name nor its permissions can be changed. */
  protegido: flag(),
  permissoes: list(required.text),
  /** The active people who hold it. Some servers only tell how many there are in all. */
  usuarios_ativos_count: withAliases(number(), 'usuarios'),
});
export type AccessProfile = Infer<typeof accessProfile>;

/** A code that this Portal may grant. */
export const offeredPermission = record({
  codigo: required.text,
  /** For codes that the client does not know. */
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

/** What comes with a page of its people. */
export const profileOfUsers = record({ perfil: orDefaults(record({ nome: text(), ativo: flag(true) })) });

/** How many links a batch has really made or removed. */
export const profileBatchResult = record({ alterados: required.number });
