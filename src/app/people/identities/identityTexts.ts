import type { GlobalRole } from '../../../client/records/account';
import type { GlobalIdentity } from '../../../client/records/people/globalIdentity';

interface PlatformRole {
  role: GlobalRole;
  label: string;
  color: 'primary' | 'info';
  /** What the role allows, for whoever is about to grant it. */
  meaning: string;
}

/** What somebody can be on the whole platform, in the order in which it is offered. */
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

/** One that a newer server may send is shown as it is. */
export const roleLook = (role: string) =>
  PLATFORM_ROLES.find((known) => known.role === role) ?? { label: role, color: undefined, meaning: '' };

export function platformAccessText({ papeis_globais }: GlobalIdentity): string {
  return papeis_globais.map((role) => roleLook(role).label).join(', ') || 'Sem acesso de plataforma';
}

export const blockText = ({ ativo }: GlobalIdentity) => (ativo ? 'Sem bloqueio' : 'Bloqueado na plataforma');

export const linksText = ({ portais_vinculados, portais_ativos }: GlobalIdentity) =>
  `${portais_vinculados} portal(is) vinculado(s), ${portais_ativos} ativo(s).`;
