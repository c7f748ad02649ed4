/*
 * Builds the home page from a single summary request and the permissions of the signed-in user.
 * The counters pass through homeDashboardCards, and what remains feeds both the cards and the
 * notice that nothing has happened yet. The two charts read data.graficos from the same response,
 * so they need no request of their own, but they also need canViewExecutionCards to agree. The
 * request itself goes to StatisticsFailure, while isPending controls the loader.
 */
import { Alert, Box } from '@mui/material';
import { dashboardSummary } from '../../../client/records/figures/dashboard';
import { inflect } from '../../../text/words/agreement';
import { useAuth } from '../../core/session/authContext';
import { usePortalWords } from '../../core/vocabulary/usePortalWords';
import { CenteredLoader } from '../../core/widgets/loading/CenteredLoader';
import { PageHeader } from '../../core/widgets/PageHeader';
import { StatisticsFailure } from '../figures/shown/StatisticsFailure';
import { StatisticsPanel } from '../figures/shown/StatisticsPanel';
import { useStatistics } from '../figures/useStatistics';
import { CounterCards } from './CounterCards';
import { DailyTotalsChart } from './charts/DailyTotalsChart';
import { StatusChart } from './charts/StatusChart';
import { canViewExecutionCards, homeDashboardCards } from './dashboardCards';

/** Home page with the numbers of executions, reviews and targets, and links to their lists. */
export function HomeDashboard() {
  const words = usePortalWords();
  const { Executions, executions } = words;
  // Undefined without a session. Both permission checks below accept that and then treat the user
  // as one who may not see executions.
  const permissions = useAuth().session?.user.permissoes;
  const summary = useStatistics(['dashboard-resumo'], '/dashboard/resumo', dashboardSummary);
  const { data, isPending } = summary;
  // Until data arrives every counter is missing, so this list is empty and neither the cards nor
  // the notice appear during loading.
  const cards = homeDashboardCards(data?.cards, permissions, words);
  // The length check is needed because every() is true for an empty list, which would show the
  // notice while loading. Counters of 0, 0 and 0 give the notice; 0, 0 and 9 do not.
  const isEverythingZero = cards.length > 0 && cards.every(({ value }) => value === 0);

  return (
    <>
      <PageHeader title="Dashboard" />
      {/* the layout depends on the space beside the menu, not on the width of the window */}
      <Box sx={{ display: 'grid', gap: 2, containerType: 'inline-size' }}>
        {isPending && <CenteredLoader message="Carregando resumo operacional..." />}
        <StatisticsFailure
          queries={[summary]}
          text="Não foi possível carregar o Dashboard agora. Tente atualizar a página em alguns instantes."
        />
        {isEverythingZero && (
          <Alert severity="info">
            Ainda não há movimentação operacional para exibir nos cards disponíveis.
          </Alert>
        )}
        {cards.length > 0 && <CounterCards cards={cards} />}
        {data && canViewExecutionCards(permissions) && (
          <Box
            sx={{
              display: 'grid',
              alignItems: 'start',
              gap: 2,
              gridTemplateColumns: { xs: 'minmax(0, 1fr)', '@md': '5fr 7fr' },
            }}
          >
            <StatisticsPanel title={`${Executions} por status`} subtitle="Distribuição no seu escopo atual.">
              <StatusChart
                rows={data.graficos.execucoesPorStatus}
                emptyText={`Sem dados de ${executions} disponíveis para o seu perfil.`}
              />
            </StatisticsPanel>
            <StatisticsPanel
              title="Últimos 7 dias"
              subtitle={`${Executions} ${inflect('criadas', Executions)} por dia.`}
            >
              <DailyTotalsChart days={data.graficos.execucoesUltimos7Dias} />
            </StatisticsPanel>
          </Box>
        )}
      </Box>
    </>
  );
}
