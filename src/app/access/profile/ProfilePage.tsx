import ArrowBackIcon from '@mui/icons-material/ArrowBack';
import { Alert, Box, Button, useMediaQuery } from '@mui/material';
import type { Theme } from '@mui/material/styles';
import { Navigate, useLocation, useNavigate, useParams, useSearchParams } from 'react-router';
import { useNetworkUnavailable } from '../../core/connection/useNetworkUnavailable';
import { useProtectedExitCoordinator } from '../../core/exit/ProtectedExit';
import { QueryContent } from '../../core/widgets/loading/QueryContent';
import { PageHeader } from '../../core/widgets/PageHeader';
import { useOwnProfile } from './ownProfile';
import { ProfileSections } from './ProfileSections';
import { countProfileTabChanges, findProfileTabAndRedirect } from './profileTabs';

/** Page for the signed-in user's own data, photo, password and open sessions. */
export function ProfilePage() {
  const { tab: routeTab } = useParams();
  const [query] = useSearchParams();
  const { tab, redirectTo } = findProfileTabAndRedirect(routeTab, query);
  const isOffline = useNetworkUnavailable();
  const profile = useOwnProfile({ enabled: !isOffline });
  const isWide = useMediaQuery<Theme>((theme) => theme.breakpoints.up('sm'));
  const goBack = useReturnFromProfile();

  return (
    <>
      {redirectTo && <Navigate to={redirectTo} replace />}
      <PageHeader
        title="Meu perfil"
        subtitle={
          isWide && !isOffline
            ? 'Gerencie seus dados pessoais, credenciais de acesso e sessões ativas'
            : undefined
        }
        onClose={goBack}
      />
      {isOffline && (
        <Alert severity="info" sx={{ mb: 2 }}>
          Meu perfil está disponível somente online.
        </Alert>
      )}
      {/* hidden instead of removed while offline, so that unsaved edits stay */}
      <Box hidden={isOffline}>
        <QueryContent query={profile} loadingText="Carregando...">
          {(data) => <ProfileSections profile={data} tab={tab} />}
        </QueryContent>
      </Box>
      {(isOffline || profile.isLoadingError) && (
        <Button startIcon={<ArrowBackIcon />} onClick={goBack}>
          Voltar
        </Button>
      )}
    </>
  );
}

/** Returns a function that leaves the profile page in one step, however many of its tabs the user has opened. */
function useReturnFromProfile() {
  const navigate = useNavigate();
  const { requestProtectedExit } = useProtectedExitCoordinator();
  const steps = 1 + countProfileTabChanges(useLocation());
  return () => {
    // needs no `requestProtectedExit`: going back in the history already asks about unsaved edits
    if (window.history.state?.idx >= steps) navigate(-steps);
    else requestProtectedExit(() => navigate('/', { replace: true }));
  };
}
