/*
 * Checks the token from the page's link with the server, then lets its holder choose a password.
 * One phase value steers the page: it starts as checking, or as refused when the link has no
 * token, becomes ready or refused with the server's answer, and done once the password is saved.
 * The form is rendered in both refused and ready, but its password fields and submit button work
 * only in ready. Errors from the check, from validation and from saving share one message above
 * the form.
 */
import { Alert, Button, CircularProgress, Stack, Typography } from '@mui/material';
import { type FormEvent, useEffect, useState } from 'react';
import { useNavigate, useSearchParams } from 'react-router';
import { ApiClient } from '../../client/apiClient';
import { errorText } from '../../client/errors';
import {
  describePasswordPolicy,
  PasswordPolicyCheck,
  type PasswordRequirements,
} from '../../text/passwordPolicy';
import { useAuth } from '../core/session/authContext';
import { useBusyAction } from '../core/widgets/useBusyAction';
import { AccessCard, BrandLogo } from './AccessCard';
import { AccessField } from './AccessField';
import { PasswordField } from './PasswordField';

interface InvitedAccount {
  email: string;
  /**
   * May be missing, both before the token check has answered and in its answer; the policy
   * functions are then called with undefined.
   */
  password_requirements?: PasswordRequirements;
}

/** Where the link leads that new users, and users with a reset password, are sent. */
export function PasswordSetupPage() {
  const [query] = useSearchParams();
  const token = query.get('token') ?? '';
  const navigate = useNavigate();
  const { logout } = useAuth();

  // Without a token there is nothing to ask the server, so the page starts as refused and the
  // effect below returns at once. The missing token has its own warning, which is why no error
  // text is set for that case.
  const [phase, setPhase] = useState<'checking' | 'refused' | 'ready' | 'done'>(
    token ? 'checking' : 'refused',
  );
  const { busy: isSaving, run } = useBusyAction();
  // Closes the form unless the token was accepted, and also during a save, so that the passwords
  // can't change under a running request.
  const isClosed = phase !== 'ready' || isSaving;
  const [account, setAccount] = useState<InvitedAccount>({ email: '' });
  const [password, setPassword] = useState('');
  const [repeated, setRepeated] = useState('');
  const [error, setError] = useState('');

  useEffect(() => {
    if (!token) return;
    // Cancels the check when the page is left or the token changes, so that a late answer can't be
    // applied to the wrong token.
    const leaving = new AbortController();
    ApiClient.get<{ data: InvitedAccount }>('/auth/validar-token-senha', {
      params: { token },
      signal: leaving.signal,
    }).then(
      ({ data }) => {
        // The outer data is the response body, the inner one the field in which the server wraps
        // the account.
        setAccount(data.data);
        setPhase('ready');
      },
      (failure) => {
        // The cancelled request also ends up here. Without this test, an abort would show an error
        // and refuse a link that may be valid.
        if (leaving.signal.aborted) return;
        setError(errorText(failure));
        setPhase('refused');
      },
    );
    return () => leaving.abort();
  }, [token]);

  function submit(event: FormEvent) {
    event.preventDefault();
    // Takes just the first broken rule, so one message is shown at a time. With no broken rule the
    // value is undefined and the comparison of the two entries decides.
    const [brokenRule] = PasswordPolicyCheck(password, account.password_requirements);
    const mistake = brokenRule ?? (password === repeated ? '' : 'As senhas informadas não coincidem.');
    setError(mistake);
    if (!mistake) run(save);
  }

  async function save() {
    try {
      await ApiClient.post('/auth/definir-senha', { token, nova_senha: password });
      // whoever was signed in here, the next one to enter is the owner of this password
      await logout();
      setPhase('done');
    } catch (failure) {
      setError(errorText(failure));
    }
  }

  async function goToLogin() {
    // Read before the logout so that the address is at hand for the login page. It is empty if the
    // token was never accepted, and the plain login path is used then.
    const { email } = account;
    await logout();
    // Encoding matters for addresses with a plus sign, which would otherwise be read back as a
    // space. Replacing the history entry keeps the back button from returning to this page and its
    // token.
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
        {!token && (
          <Alert severity="warning">
            Token de definição de senha não encontrado. Verifique se utilizou o link completo recebido.
          </Alert>
        )}
        {error && <Alert severity="error">{error}</Alert>}

        {phase === 'checking' && (
          <Stack role="status" spacing={2} sx={{ alignItems: 'center', py: 3 }}>
            <CircularProgress />
            <Typography color="textSecondary">Validando token de acesso...</Typography>
          </Stack>
        )}
        {phase === 'done' && (
          <>
            <Alert severity="success">
              Sua senha foi definida com sucesso! Você já pode fazer login na plataforma.
            </Alert>
            <Button variant="contained" size="large" autoFocus onClick={goToLogin}>
              Ir para o Login
            </Button>
          </>
        )}
        {phase !== 'checking' && phase !== 'done' && (
          <Stack component="form" spacing={2.5} onSubmit={submit}>
            <AccessField label="E-mail do usuário" value={account.email} disabled />
            <PasswordField
              label="Nova senha"
              autoComplete="new-password"
              required
              autoFocus
              disabled={isClosed}
              // without an account there are no rules to wait for
              helperText={
                phase === 'refused' ? undefined : describePasswordPolicy(account.password_requirements)
              }
              value={password}
              onChange={(event) => setPassword(event.target.value)}
            />
            <PasswordField
              label="Confirmar nova senha"
              autoComplete="new-password"
              required
              disabled={isClosed}
              value={repeated}
              onChange={(event) => setRepeated(event.target.value)}
            />
            <Button type="submit" variant="contained" size="large" disabled={isClosed}>
              {isSaving ? 'Gravando nova senha...' : 'Definir Senha'}
            </Button>
            <Button onClick={goToLogin}>Voltar ao Login</Button>
          </Stack>
        )}
      </Stack>
    </AccessCard>
  );
}
