/*
 * Pairs each formatted indicator with its label, caption, icon and colour, and appends the period
 * to every caption. The values pass through unchanged, so an undefined one still means loading
 * when `StatisticCards` draws it, and a dash stays a dash. The card texts and the indicators are
 * tied together by type: an indicator added in `formatOperationalIndicators` without an entry here
 * doesn't compile. The vocabulary of the portal enters through `PortalWords`, so the fixed parts
 * of the texts have to fit different nouns.
 */
import AssignmentIcon from '@mui/icons-material/AssignmentOutlined';
import CancelIcon from '@mui/icons-material/CancelOutlined';
import DescriptionIcon from '@mui/icons-material/DescriptionOutlined';
import EngineeringIcon from '@mui/icons-material/EngineeringOutlined';
import FolderOpenIcon from '@mui/icons-material/FolderOpenOutlined';
import GroupsIcon from '@mui/icons-material/GroupsOutlined';
import PendingActionsIcon from '@mui/icons-material/PendingActionsOutlined';
import PeopleIcon from '@mui/icons-material/PeopleAltOutlined';
import PhotoCameraIcon from '@mui/icons-material/PhotoCameraOutlined';
import PhotoLibraryIcon from '@mui/icons-material/PhotoLibraryOutlined';
import PieChartIcon from '@mui/icons-material/PieChartOutlined';
import PlaceIcon from '@mui/icons-material/PlaceOutlined';
import PlayCircleIcon from '@mui/icons-material/PlayCircleOutlined';
import StarIcon from '@mui/icons-material/StarBorderOutlined';
import TaskAltIcon from '@mui/icons-material/TaskAltOutlined';
import WhereToVoteIcon from '@mui/icons-material/WhereToVoteOutlined';
import { inflect } from '../../../../text/words/agreement';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import type { StatisticCard } from '../shown/StatisticCards';
import type { OperationalIndicators } from './indicators';

/**
 * The order matters, as the tuple is unpacked by position at the end of `buildIndicatorCards`.
 * Without the last element the card is grey.
 */
type CardContent = [
  label: string,
  caption: string,
  icon: StatisticCard['icon'],
  color?: StatisticCard['color'],
];

/** Returns the cards in display order: users, teams, targets and forms, then executions, then results. */
export function buildIndicatorCards(
  indicators: OperationalIndicators,
  { Execution, Executions, Forms, Targets }: PortalWords,
  period: string,
): StatisticCard[] {
  // The order of these properties is the display order: `Object.keys` returns such non-numeric
  // names in the order in which they were written, so moving an entry moves its card. Labels must
  // differ from each other, because `StatisticCards` uses them as React keys. Adjectives go
  // through `inflect` together with their noun, since the noun comes from the vocabulary and the
  // adjective can't be fixed here.
  const contents: Record<keyof OperationalIndicators, CardContent> = {
    users: ['Usuários ativos', 'Usuários habilitados no Portal', PeopleIcon, 'primary'],
    teams: ['Equipes ativas', 'Estrutura operacional disponível', GroupsIcon, 'primary'],
    targets: [
      `${Targets} ${inflect('cadastradas', Targets)}`,
      'Pontos operacionais monitoráveis',
      PlaceIcon,
      'primary',
    ],
    forms: [Forms, `Modelos de ${Execution} disponíveis`, DescriptionIcon, 'primary'],
    executions: [`${Executions} no período`, 'Volume operacional acompanhado', AssignmentIcon, 'primary'],
    completion: [
      'Taxa de conclusão',
      `${inflect('Finalizadas', Executions)} sobre o volume total`,
      PieChartIcon,
      'success',
    ],
    open: [
      `${Executions} ${inflect('abertas', Executions)}`,
      'Pendentes e em andamento',
      FolderOpenIcon,
      'warning',
    ],
    pending: ['Pendências', `${Executions} aguardando início`, PendingActionsIcon, 'warning'],
    running: ['Em andamento', 'Preenchimentos em curso', PlayCircleIcon, 'warning'],
    finished: [
      inflect('Finalizadas', Executions),
      `${Executions} ${inflect('concluídas', Executions)}`,
      TaskAltIcon,
      'success',
    ],
    score: ['Nota média', `Resultado médio de ${Executions}`, StarIcon, 'primary'],
    cancelled: [
      inflect('Canceladas', Executions),
      `${Executions} ${inflect('encerradas', Executions)} com motivo`,
      CancelIcon,
      'error',
    ],
    evidence: ['Evidências registradas', 'Fotos e mídias da operação', PhotoCameraIcon],
    evidencePerFinished: [
      `Evidências por ${inflect('finalizada', Executions)}`,
      'Média de mídias por registro concluído',
      PhotoLibraryIcon,
    ],
    visitedTargets: [
      `${Targets} ${inflect('executadas', Targets)}`,
      `${Targets} com atividade registrada`,
      WhereToVoteIcon,
    ],
    coverage: [`Cobertura de ${Targets}`, `${Targets} com atividade sobre o total cadastrado`, PieChartIcon],
    executors: ['Executores ativos', 'Usuários com registros no recorte', EngineeringIcon],
  };
  // `Object.keys` is typed as returning plain strings. The cast holds because the literal above
  // has exactly the keys of `OperationalIndicators`.
  return (Object.keys(contents) as (keyof OperationalIndicators)[]).map((name) => {
    const [label, caption, icon, color] = contents[name];
    return { label, value: indicators[name], caption: `${caption} · ${period}`, icon, color };
  });
}
