/*
 * Assigns an outlined Material UI icon to every page name of the menu. The values are the icon
 * components themselves, not rendered elements, so the code that looks one up renders it and can
 * set its props there. The page names are imported as a type only, so this table doesn't load the
 * routes at runtime.
 */
import AccountTreeIcon from '@mui/icons-material/AccountTreeOutlined';
import AssignmentIcon from '@mui/icons-material/AssignmentOutlined';
import BadgeIcon from '@mui/icons-material/BadgeOutlined';
import ChecklistIcon from '@mui/icons-material/ChecklistOutlined';
import DescriptionIcon from '@mui/icons-material/DescriptionOutlined';
import DevicesIcon from '@mui/icons-material/DevicesOutlined';
import DomainIcon from '@mui/icons-material/DomainOutlined';
import GroupIcon from '@mui/icons-material/GroupOutlined';
import HistoryIcon from '@mui/icons-material/HistoryOutlined';
import InsightsIcon from '@mui/icons-material/InsightsOutlined';
import PaletteIcon from '@mui/icons-material/PaletteOutlined';
import PlaceIcon from '@mui/icons-material/PlaceOutlined';
import PublicIcon from '@mui/icons-material/PublicOutlined';
import RateReviewIcon from '@mui/icons-material/RateReviewOutlined';
import SellIcon from '@mui/icons-material/SellOutlined';
import ShieldIcon from '@mui/icons-material/ShieldOutlined';
import SpaceDashboardIcon from '@mui/icons-material/SpaceDashboardOutlined';
import SpellcheckIcon from '@mui/icons-material/SpellcheckOutlined';
import TuneIcon from '@mui/icons-material/TuneOutlined';
import type { MenuPageName } from '../../routes/menuPages';

/**
 * The `Record` type keeps the table complete: a page name added to `MenuPageName` doesn't compile
 * until it has an icon here, and a key that isn't a page name is rejected too. `typeof PlaceIcon`
 * stands for the type of any icon component.
 */
export const MENU_PAGE_ICONS: Record<MenuPageName, typeof PlaceIcon> = {
  routine: ChecklistIcon,
  dashboard: SpaceDashboardIcon,
  teams: AccountTreeIcon,
  targets: PlaceIcon,
  classifications: SellIcon,
  forms: DescriptionIcon,
  executions: AssignmentIcon,
  reviews: RateReviewIcon,
  users: GroupIcon,
  bi: InsightsIcon,
  profiles: BadgeIcon,
  vocabulary: SpellcheckIcon,
  branding: PaletteIcon,
  reviewReasons: TuneIcon,
  portalPolicy: ShieldIcon,
  portalSessions: DevicesIcon,
  audit: HistoryIcon,
  platform: DomainIcon,
  identities: PublicIcon,
};
