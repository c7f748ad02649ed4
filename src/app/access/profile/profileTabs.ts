import type { SvgIconComponent } from '@mui/icons-material';
import BadgeOutlinedIcon from '@mui/icons-material/BadgeOutlined';
import DevicesOutlinedIcon from '@mui/icons-material/DevicesOutlined';
import LockOutlinedIcon from '@mui/icons-material/LockOutlined';
import type { Location } from 'react-router';

export type ProfileTab = 'dados' | 'seguranca' | 'sessoes';

export const PROFILE_TABS: { key: ProfileTab; label: string; Icon: SvgIconComponent }[] = [
  { key: 'dados', label: 'Dados pessoais', Icon: BadgeOutlinedIcon },
  { key: 'seguranca', label: 'Senha e segurança', Icon: LockOutlinedIcon },
  { key: 'sessoes', label: 'Minhas sessões', Icon: DevicesOutlinedIcon },
];

export const profileTabPath = (tab: ProfileTab) => `/meu-perfil/${tab}`;

/** Each look at another tab is a step in the history, which remembers how many came before it. */
export const tabsSeenBefore = ({ state }: Location): number => state?.tabsSeenBefore ?? 0;

function knownTab(name: string | null | undefined): ProfileTab | undefined {
  return PROFILE_TABS.find(({ key }) => key === name)?.key;
}

/** Which tab an address means, and the plain address of it when it is written in another way. */
export function readProfileAddress(routeTab: string | undefined, query: URLSearchParams) {
  const named = knownTab(query.get('tab') ?? query.get('secao'));
  const routed = knownTab(routeTab);
  const tab = named ?? routed ?? 'dados';
  return { tab, redirectTo: named || !routed ? profileTabPath(tab) : null };
}
