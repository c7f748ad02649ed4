/*
 * Puts together the platform administration page from three separate queries. The storage query
 * doesn't hold up the page: its whole result object is handed to the cards and the Portals
 * section, which show its state themselves. Portals and support users are awaited together behind
 * one loader, and then QueryContent deals with the result of each. The support section also
 * receives the Portals, so it depends on both lists.
 */
import { Button, Card, Stack, Typography } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import { Link } from 'react-router';
import { ApiClient } from '../../../client/apiClient';
import { platformPortal, storageUsage, supportUser } from '../../../client/records/people/platform';
import { responseData } from '../../../client/responses';
import { list, type Schema } from '../../../text/data/schema';
import { cacheKeys } from '../../core/cacheKeys';
import { CenteredLoader } from '../../core/widgets/loading/CenteredLoader';
import { QueryContent } from '../../core/widgets/loading/QueryContent';
import { PageHeader } from '../../core/widgets/PageHeader';
import { PortalsSection } from './portals/PortalsSection';
import { StorageUsageCards } from './StorageUsageCards';
import { SupportSection } from './support/SupportSection';

/** Page for platform owners: storage, security policies, Portals and support users. */
export function PlatformPage() {
  const usage = usePlatformQuery('storage-usage', storageUsage);
  // The support section reads this query's data directly. It gets undefined there if the Portals
  // failed to load but the support users arrived.
  const portals = usePlatformQuery('portais', list(platformPortal));
  const supportUsers = usePlatformQuery('suportes', list(supportUser));
  // A failed query is no longer pending, so an error in one list ends the common loader and leaves
  // the other list usable.
  const isLoading = portals.isPending || supportUsers.isPending;

  return (
    <>
      <PageHeader title="Plataforma" subtitle="Administração global de Portais e usuários de Suporte" />
      <Stack spacing={3} useFlexGap>
        <StorageUsageCards usage={usage} />
        <Card variant="outlined" sx={POLICIES}>
          <div>
            <Typography component="h2" variant="h6">
              Políticas Globais de Segurança
            </Typography>
            <Typography color="textSecondary">
              Defina padrões herdados, limites permitidos e restrições obrigatórias para todos os Portais da
              Plataforma.
            </Typography>
          </div>
          <Button
            variant="outlined"
            component={Link}
            to="/plataforma/politicas-seguranca"
            sx={{ flexShrink: 0 }}
          >
            Gerenciar Políticas Globais
          </Button>
        </Card>
        {isLoading ? (
          <CenteredLoader message="Carregando Portais..." />
        ) : (
          <>
            <QueryContent query={portals} loadingText="Carregando Portais...">
              {(rows) => <PortalsSection portals={rows} usage={usage} />}
            </QueryContent>
            <QueryContent query={supportUsers} loadingText="Carregando usuários de Suporte...">
              {(users) => <SupportSection users={users} portals={portals.data} />}
            </QueryContent>
          </>
        )}
      </Stack>
    </>
  );
}

/**
 * The name is both the end of the query key and the path below /plataforma/, so 'portais' requests
 * /plataforma/portais. All three keys begin with the common platform key, and invalidating that
 * one therefore refreshes the whole page.
 */
const usePlatformQuery = <Data,>(name: string, description: Schema<Data>) =>
  useQuery({
    queryKey: [...cacheKeys.platform, name],
    // TanStack Query aborts the signal when the result is no longer needed, for example after the
    // page is left.
    queryFn: ({ signal }) => responseData(ApiClient.get(`/plataforma/${name}`, { signal }), description),
  });

/**
 * Stacks the text and the button on narrow screens and sets them side by side from the md
 * breakpoint upwards.
 */
const POLICIES = {
  display: 'flex',
  flexDirection: { xs: 'column', md: 'row' },
  justifyContent: 'space-between',
  alignItems: { xs: 'flex-start', md: 'center' },
  gap: 2,
  p: 2,
};
