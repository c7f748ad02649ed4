import type { GlobalRole } from '../../../client/records/account';
import type { GlobalIdentity } from '../../../client/records/people/globalIdentity';

interface PlatformRole {
  role: GlobalRole;
  label: string;
  color: 'primary' | 'info';
  /** Explains the role in the dialog that grants or removes it. */
  meaning: string;
}

/** Roles for the whole platform, in display order. */
export const PLATFORM_ROLES: readonly PlatformRole[] = [
  {
    role: 'PROPRIETARIO',
    label: 'Proprietário',
    color: 'primary',
    meaning: 'Um Proprietário administra todos os Portais, os usuários e as políticas da plataforma.',
  },
  {
    role: 'SUPORTE',
    label: 'Suporte',
    color: 'info',
    meaning: 'O Suporte consulta os usuários da plataforma e atende os Portais aos quais é vinculado.',
  },
];

/** Roles that only a newer server knows are shown by their code. */
export const describePlatformRole = (role: string) =>
  PLATFORM_ROLES.find((known) => known.role === role) ?? { label: role, color: undefined, meaning: '' };

export function platformAccessText({ papeis_globais }: GlobalIdentity): string {
  return (
    papeis_globais.map((role) => describePlatformRole(role).label).join(', ') || 'Sem acesso de plataforma'
  );
}

export const blockedStatusText = ({ ativo }: GlobalIdentity) =>
  ativo ? 'Sem bloqueio' : 'Bloqueado na plataforma';

export const portalCountText = ({ portais_vinculados, portais_ativos }: GlobalIdentity) =>
  `${portais_vinculados} portal(is) vinculado(s), ${portais_ativos} ativo(s).`;
