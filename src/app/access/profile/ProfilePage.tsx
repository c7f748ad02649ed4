import ArrowBackIcon from '@mui/icons-material/ArrowBack';
import { Alert, Box, Button, useMediaQuery } from '@mui/material';
import type { Theme } from '@mui/material/styles';
import { Navigate, useNavigate, useParams, useSearchParams } from 'react-router';
import { errorText } from '../../../client/errors';
import { useProtectedExitCoordinator } from '../../core/exit/ProtectedExit';
import { BrandedLoader } from '../../core/widgets/BrandedLoader';
import { NoticeSnackbar } from '../../core/widgets/NoticeSnackbar';
import { PageHeader } from '../../core/widgets/PageHeader';
import { useOwnProfile } from './ownProfile';
import { ProfileSections } from './ProfileSections';
import { readProfileAddress } from './profileTabs';
import { useNetworkUnavailable } from './useNetworkUnavailable';

/** Everybody's own page: data and photo, password, and open sessions. */
export function ProfilePage() {
  const { tab: routeTab } = useParams();
  const [query] = useSearchParams();
  const { tab, redirectTo } = readProfileAddress(routeTab, query);
  const isOffline = useNetworkUnavailable();
  const profile = useOwnProfile({ enabled: !isOffline });
  const isWide = useMediaQuery<Theme>((theme) => theme.breakpoints.up('sm'));
  const goBack = useWayBack();

  const isShown = !isOffline && profile.data !== undefined;
  const obstacle = isOffline
    ? 'Meu perfil está disponível somente online.'
    : profile.data === undefined && profile.isError && errorText(profile.error);

  return (
    <>
      {redirectTo && <Navigate to={redirectTo} replace />}
      <PageHeader
        title="Meu perfil"
        subtitle={
          isShown && isWide
            ? 'Gerencie seus dados pessoais, credenciais de acesso e sessões ativas'
            : undefined
        }
        onClose={goBack}
      />
      {obstacle && (
        <>
          <Alert severity={isOffline ? 'info' : 'error'} sx={{ mb: 2 }}>
            {obstacle}
          </Alert>
          <Button startIcon={<ArrowBackIcon />} onClick={goBack}>
            Voltar
          </Button>
        </>
      )}
      {!isShown && !obstacle && (
        <Box sx={{ display: 'grid', placeItems: 'center', minHeight: '50vh' }}>
          <BrandedLoader message="Carregando..." />
        </Box>
      )}
      {profile.data && (
        // a lost connection hides the page and keeps what somebody was writing
        <Box hidden={!isShown}>
          <ProfileSections profile={profile.data} tab={tab} />
        </Box>
      )}
      <NoticeSnackbar />
    </>
  );
}

function useWayBack() {
  const navigate = useNavigate();
  const { requestProtectedExit } = useProtectedExitCoordinator();
  return () => {
    // a step back in the history asks about unsaved edits by itself
    if (window.history.state?.idx > 0) navigate(-1);
    else requestProtectedExit(() => navigate('/', { replace: true }));
  };
}
