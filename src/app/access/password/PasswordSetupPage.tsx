import { Alert, Button, CircularProgress, Stack, Typography } from '@mui/material';
import { useEffect, useRef, useState } from 'react';
import { useNavigate, useSearchParams } from 'react-router';
import { ApiClient } from '../../../client/apiClient';
import { errorText } from '../../../client/errors';
import { mayHaveArrived } from '../../../client/mayHaveArrived';
import { responseData } from '../../../client/responses';
import { currentRequestSession, isCurrentSession } from '../../../client/session/requestSession';
import { useAuth } from '../../core/session/authContext';
import { AccessCard, BrandLogo } from '../AccessCard';
import { type InvitedAccount, invitedAccount, NewPasswordForm } from './NewPasswordForm';

/** Result of checking the token in the link that opened this page. */
type Invitation =
  | { phase: 'checking' }
  | { phase: 'missing' }
  | { phase: 'refused'; reason: string }
  | { phase: 'accepted' | 'used'; account: InvitedAccount };

const PERHAPS_SET =
  'A tentativa que ficou sem resposta pode já ter definido sua senha: tente entrar com ela.';

/** Opened by the link that new users, and users with a reset password, receive to choose a password. */
export function PasswordSetupPage() {
  const [query] = useSearchParams();
  const token = query.get('token') ?? '';
  const navigate = useNavigate();
  const { logout } = useAuth();
  const [invitation, setInvitation] = useState<Invitation>({ phase: token ? 'checking' : 'missing' });
  const account = 'account' in invitation ? invitation.account : null;
  const isUnheard = useRef(false);

  useEffect(() => {
    if (!token) return;
    const leaving = new AbortController();
    const { signal } = leaving;
    const request = ApiClient.get('/auth/validar-token-senha', { params: { token }, signal });
    responseData(request, invitedAccount).then(
      (invited) => setInvitation({ phase: 'accepted', account: invited }),
      (failure) => {
        if (!signal.aborted) setInvitation({ phase: 'refused', reason: errorText(failure) });
      },
    );
    return () => leaving.abort();
  }, [token]);

  async function definePassword(password: string) {
    const requestSession = currentRequestSession();
    await ApiClient.post('/auth/definir-senha', { token, nova_senha: password }).catch(tellFailure);
    // signs out the user of this device, as the new password may belong to another one; keeps a session begun meanwhile
    if (isCurrentSession(requestSession)) await logout();
    if (account) setInvitation({ phase: 'used', account });
  }

  /** A link works once. If only the response got lost, the retry is refused although the password is set. */
  function tellFailure(failure: unknown): never {
    const isLost = mayHaveArrived(failure);
    if (isUnheard.current && !isLost) throw new Error(`${errorText(failure)} ${PERHAPS_SET}`);
    isUnheard.current ||= isLost;
    throw failure;
  }

  async function goToLogin() {
    const email = account?.email ?? '';
    if (invitation.phase !== 'used') await logout();
    navigate(email ? `/login?email=${encodeURIComponent(email)}` : '/login', {
      replace: true,
      state: { email },
    });
  }

  return (
    <AccessCard width={480}>
      <Stack spacing={2.5} useFlexGap>
        <BrandLogo />
        <Stack spacing={0.5} sx={{ textAlign: 'center' }}>
          <Typography component="h1" variant="h5" sx={{ fontWeight: 700 }}>
            Definição de Senha
          </Typography>
          <Typography color="textSecondary">Crie sua senha de acesso para entrar no Portal.</Typography>
        </Stack>
        {invitation.phase === 'missing' && (
          <Alert severity="warning">
            Token de definição de senha não encontrado. Verifique se utilizou o link completo recebido.
          </Alert>
        )}
        {invitation.phase === 'refused' && <Alert severity="error">{invitation.reason}</Alert>}

        {invitation.phase === 'checking' ? (
          <Stack role="status" spacing={2} sx={{ alignItems: 'center', py: 3 }}>
            <CircularProgress />
            <Typography color="textSecondary">Validando token de acesso...</Typography>
          </Stack>
        ) : invitation.phase === 'used' ? (
          <>
            <Alert severity="success">
              Sua senha foi definida com sucesso! Você já pode fazer login na plataforma.
            </Alert>
            <Button variant="contained" size="large" autoFocus onClick={goToLogin}>
              Ir para o Login
            </Button>
          </>
        ) : (
          <NewPasswordForm account={account} onSave={definePassword} onLeave={goToLogin} />
        )}
      </Stack>
    </AccessCard>
  );
}
