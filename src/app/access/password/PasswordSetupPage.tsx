/*
 * Checks the token from the page's query, lets the user set a password with it and leads on to the
 * login page. The phase of the token check decides what is shown: an effect turns 'checking' into
 * 'accepted' or 'refused', and definePassword turns an accepted check into 'used', which replaces
 * the form with a success message. The form receives definePassword and goToLogin as callbacks,
 * and both work with the account that the check returned.
 */
import { Alert, Button, CircularProgress, Stack, Typography } from '@mui/material';
import { useEffect, useRef, useState } from 'react';
import { useNavigate, useSearchParams } from 'react-router';
import { ApiClient } from '../../../client/apiClient';
import { errorText } from '../../../client/errors';
import { mayRequestHaveSucceeded } from '../../../client/mayRequestHaveSucceeded';
import { responseData } from '../../../client/responses';
import { identifyCurrentSession, isCurrentSession } from '../../../client/session/requestSession';
import { useAuth } from '../../core/session/authContext';
import { BrandLogo, SignInLayout } from '../SignInLayout';
import { type InvitedAccount, invitedAccount, NewPasswordForm } from './NewPasswordForm';

/** Result of checking the token in the link that opened this page. */
type TokenCheck =
  | { phase: 'checking' }
  | { phase: 'missing' }
  | { phase: 'refused'; reason: string }
  | { phase: 'accepted' | 'used'; account: InvitedAccount };

const PASSWORD_MAY_BE_SET =
  'A tentativa que ficou sem resposta pode já ter definido sua senha: tente entrar com ela.';

/** Page for choosing a password. New users, and users whose password was reset, receive a link to it. */
export function PasswordSetupPage() {
  const [query] = useSearchParams();
  const token = query.get('token') ?? '';
  const navigate = useNavigate();
  const { logout } = useAuth();
  // Without a token the page starts in 'missing' and stays there, as the effect below then sends
  // no request.
  const [tokenCheck, setTokenCheck] = useState<TokenCheck>({ phase: token ? 'checking' : 'missing' });
  // Only the 'accepted' and 'used' phases carry an account. It is null after a missing or refused
  // token, where the form is still rendered.
  const account = 'account' in tokenCheck ? tokenCheck.account : null;
  // A ref, as it has to outlast renders and a change to it needs no new one.
  const wasResponseLost = useRef(false);

  useEffect(() => {
    if (!token) return;
    const leaving = new AbortController();
    const { signal } = leaving;
    const request = ApiClient.get('/auth/validar-token-senha', { params: { token }, signal });
    responseData(request, invitedAccount).then(
      (invited) => setTokenCheck({ phase: 'accepted', account: invited }),
      (failure) => {
        // The cleanup's abort also rejects the request. That says nothing about the token, so it
        // must not appear as a refusal.
        if (!signal.aborted) setTokenCheck({ phase: 'refused', reason: errorText(failure) });
      },
    );
    return () => leaving.abort();
  }, [token]);

  async function definePassword(password: string) {
    // Taken before the request, so that the check after it can tell whether the session changed
    // while the answer was on its way.
    const requestSession = identifyCurrentSession();
    await ApiClient.post('/auth/definir-senha', { token, nova_senha: password }).catch(rethrowWithHint);
    // signs out, as the new password may belong to another user; a session that started after this page was opened
    // stays
    if (isCurrentSession(requestSession)) await logout();
    if (account) setTokenCheck({ phase: 'used', account });
  }

  /**
   * Adds an explanation if a second attempt is refused: the first one may have set the password although its response
   * was lost, and the link works only once.
   */
  function rethrowWithHint(failure: unknown): never {
    const isLost = mayRequestHaveSucceeded(failure);
    // If attempt 1 gets no response, its error passes unchanged and the ref becomes true. If
    // attempt 2 is then refused, its message gets the hint. If attempt 2 is lost as well, the
    // error again passes unchanged.
    if (wasResponseLost.current && !isLost) throw new Error(`${errorText(failure)} ${PASSWORD_MAY_BE_SET}`);
    wasResponseLost.current ||= isLost;
    throw failure;
  }

  async function goToLogin() {
    const email = account?.email ?? '';
    // In the 'used' phase definePassword has already dealt with the session, so signing out here
    // could end one that it chose to keep.
    if (tokenCheck.phase !== 'used') await logout();
    // Encoding keeps a "+" in the address as %2B; unencoded, it would be read back as a space.
    // Replacing the history entry keeps the back button from returning to this page.
    navigate(email ? `/login?email=${encodeURIComponent(email)}` : '/login', {
      replace: true,
      state: { email },
    });
  }

  return (
    <SignInLayout width={480}>
      <Stack spacing={2.5} useFlexGap>
        <BrandLogo />
        <Stack spacing={0.5} sx={{ textAlign: 'center' }}>
          <Typography component="h1" variant="h5" sx={{ fontWeight: 700 }}>
            Definição de Senha
          </Typography>
          <Typography color="textSecondary">Crie sua senha de acesso para entrar no Portal.</Typography>
        </Stack>
        {tokenCheck.phase === 'missing' && (
          <Alert severity="warning">
            Token de definição de senha não encontrado. Verifique se utilizou o link completo recebido.
          </Alert>
        )}
        {tokenCheck.phase === 'refused' && <Alert severity="error">{tokenCheck.reason}</Alert>}

        {tokenCheck.phase === 'checking' ? (
          <Stack role="status" spacing={2} sx={{ alignItems: 'center', py: 3 }}>
            <CircularProgress />
            <Typography color="textSecondary">Validando token de acesso...</Typography>
          </Stack>
        ) : tokenCheck.phase === 'used' ? (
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
    </SignInLayout>
  );
}
