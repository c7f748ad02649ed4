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

/** How often the user has changed tabs on the profile page, as stored in the browser's history. */
export const countProfileTabChanges = ({ state }: Location): number => state?.tabsSeenBefore ?? 0;

function findProfileTab(name: string | null | undefined): ProfileTab | undefined {
  return PROFILE_TABS.find(({ key }) => key === name)?.key;
}

/** Finds the tab for an address, and where to redirect if the address isn't the tab's usual one. */
export function findProfileTabAndRedirect(routeTab: string | undefined, query: URLSearchParams) {
  const named = findProfileTab(query.get('tab') ?? query.get('secao'));
  const routed = findProfileTab(routeTab);
  const tab = named ?? routed ?? 'dados';
  return { tab, redirectTo: named || !routed ? profileTabPath(tab) : null };
}
