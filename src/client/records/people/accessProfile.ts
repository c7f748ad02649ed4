import {
  alsoCalled,
  choice,
  flag,
  id,
  list,
  needed,
  number,
  type Read,
  record,
  text,
  whole,
} from '../../../text/data/door';

/** Named sets of permission codes; people may do what the active profiles that they hold allow. */
export const accessProfile = record({
  id,
  nome: text(),
  descricao: text(),
  ativo: flag(true),
  /** The administrators' own profile: neither its name nor its permissions can be changed. */
  protegido: flag(),
  permissoes: list(needed.text),
  /** The active people who hold it. Some servers only tell how many there are in all. */
  usuarios_ativos_count: alsoCalled(number(), 'usuarios'),
});
export type AccessProfile = Read<typeof accessProfile>;

/** A code that this Portal may grant. */
export const offeredPermission = record({
  codigo: needed.text,
  /** For codes that the client does not know. */
  descricao: text(),
});
export type OfferedPermission = Read<typeof offeredPermission>;

export type ProfileUsersView = 'VINCULADOS' | 'DISPONIVEIS';

export const profileUser = record({
  id,
  nome: text(),
  email: text(),
  codigo: text(),
  status_portal: choice(['ATIVO', 'INATIVO'], 'INATIVO'),
  bloqueio: choice(['BLOQUEADO'], null),
});
export type ProfileUser = Read<typeof profileUser>;

/** What comes with a page of its people. */
export const profileOfUsers = record({ perfil: whole(record({ nome: text(), ativo: flag(true) })) });

/** How many links a batch has really made or removed. */
export const profileBatchResult = record({ alterados: needed.number });
