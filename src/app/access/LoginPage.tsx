/*
 * Signs a user in with e-mail and password, in one of two layouts around the same form. A submit
 * passes through `run`, which tracks the busy state, to `signIn`, which calls `login`. From there,
 * either a session appears and the rendered `Navigate` leaves the page, or the user has to choose
 * a Portal first, or the refusal is shown and the password gets the focus. The address wanted
 * before signing in is carried along both ways out.
 */
import { Alert, Box, Button, Checkbox, FormControlLabel, Stack, Typography } from '@mui/material';
import { type FormEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { Navigate, useLocation, useNavigate, useSearchParams } from 'react-router';
import { isInAndroidApp } from '../../boot/selectedServer';
import { withReturnTo } from '../core/routes/addresses/internalPaths';
import { useBusyAction } from '../core/saving/useBusyAction';
import { useAuth } from '../core/session/authContext';
import { APP_VERSION_INFO } from '../core/update/version';
import { EnvironmentSelector } from './environment/EnvironmentSelector';
import { FailureMessage } from './FailureMessage';
import { LabelledInput } from './LabelledInput';
import { PasswordField } from './password/PasswordField';
import { readRememberedEmail, rememberEmail } from './rememberedEmail';
import { BrandLogo, SignInLayout } from './SignInLayout';
import { usePathAfterSignIn } from './usePathAfterSignIn';
import { useSignInError } from './useSignInError';

export function LoginPage() {
  const { session, login, cancelPortalSelection } = useAuth();
  const navigate = useNavigate();
  const returnTo = usePathAfterSignIn();
  const { state } = useLocation();
  const [query] = useSearchParams();

  // The first non-empty source wins: the navigation state, then the address, then the remembered
  // e-mail. The initialiser runs once, so a later change of address doesn't overwrite what the
  // user has typed.
  const [knownEmail] = useState<string>(() => state?.email || query.get('email') || readRememberedEmail());
  const [email, setEmail] = useState(knownEmail);
  const [password, setPassword] = useState('');
  // Starts ticked if any source supplied an e-mail, even one from the address. Such an e-mail is
  // then remembered on submit unless the user unticks the box.
  const [isRemembering, setRemembering] = useState(knownEmail !== '');
  const { busy, run } = useBusyAction();
  const failure = useSignInError();
  // stays busy after signing in, as this page is visible until the next one has loaded
  const isBusy = busy || session !== null;
  const passwordInput = useRef<HTMLInputElement>(null);

  // a user who returns to this page has given up choosing a Portal
  useEffect(() => cancelPortalSelection(), [cancelPortalSelection]);

  function submit(event: FormEvent) {
    // Without this, the browser would submit the form itself and reload the page.
    event.preventDefault();
    run(signIn);
  }

  async function signIn() {
    // prefetches the next page while the server checks the password
    import('../core/layout/MainLayout').catch(() => {});
    // Removes the previous refusal first, so that an old error doesn't stand beside a new attempt.
    failure.clear();
    // Stored before the server answers, so the e-mail is kept even if the password is refused.
    // With the box unticked, an empty text replaces what was stored.
    rememberEmail(isRemembering ? email : '');
    try {
      // Any other result needs no navigation here: the session from `useAuth` triggers the
      // redirect at the end of the page.
      if ((await login({ email, senha: password })) === 'portal-selection') {
        // Replaces the history entry, so that going back from the choice of Portal doesn't land on
        // this one.
        navigate(withReturnTo('/selecionar-portal', returnTo), { replace: true });
      }
    } catch (refusal) {
      failure.report(refusal);
      // The password stays in its field, so a typing error can be corrected at once.
      passwordInput.current?.focus();
    }
  }

  function toggleRememberEmail(isWanted: boolean) {
    setRemembering(isWanted);
    // Unticking erases the stored e-mail immediately, without waiting for a submit. Ticking stores
    // nothing until the form is sent.
    if (!isWanted) rememberEmail('');
  }

  // Built once and handed to either layout, so both share the same state and focus handling. The
  // notice about an ended session gives way as soon as an attempt is under way or has failed.
  const form = (
    <Stack component="form" spacing={2.5} useFlexGap onSubmit={submit}>
      {state?.sessionEnded && !isBusy && !failure.error && (
        <Alert severity="info">
          Sua sessão foi encerrada.{' '}
          {state.newPassword
            ? 'Sua nova senha pode já estar valendo: tente entrar com ela.'
            : 'Entre novamente para continuar.'}
        </Alert>
      )}
      <FailureMessage text={failure.error} isWaiting={busy} />
      <LabelledInput
        label="E-mail"
        type="email"
        autoComplete="email"
        required
        autoFocus={knownEmail === ''}
        value={email}
        onChange={(event) => setEmail(event.target.value)}
      />
      <PasswordField
        label="Senha"
        autoComplete="current-password"
        required
        autoFocus={knownEmail !== ''}
        inputRef={passwordInput}
        value={password}
        onChange={(event) => setPassword(event.target.value)}
      />
      <FormControlLabel
        label="Lembrar meu e-mail neste dispositivo"
        control={
          <Checkbox checked={isRemembering} onChange={(_event, isWanted) => toggleRememberEmail(isWanted)} />
        }
      />
      <Button type="submit" variant="contained" size="large" disabled={isBusy}>
        {isBusy ? 'Validando acesso...' : isInAndroidApp() ? 'Entrar' : 'Fazer login'}
      </Button>
    </Stack>
  );

  // The redirect also serves users who open this page while signed in. Without a wanted address it
  // leads to `/`.
  return (
    <>
      {isInAndroidApp() ? (
        <PhoneLoginLayout disabled={isBusy || failure.isRecovering}>{form}</PhoneLoginLayout>
      ) : (
        <BrowserLoginLayout>{form}</BrowserLoginLayout>
      )}
      {failure.recoveryDialog}
      {session && <Navigate to={returnTo || '/'} replace />}
    </>
  );
}

function BrowserLoginLayout({ children }: { children: ReactNode }) {
  return (
    <SignInLayout width={440}>
      <BrandLogo />
      <Typography component="h1" color="textSecondary" sx={{ textAlign: 'center', mt: 2, mb: 4 }}>
        Acesse seu Portal de operação.
      </Typography>
      {children}
      <VersionCaption color="grey.400" />
    </SignInLayout>
  );
}

/**
 * `disabled` locks the choice of environment during a sign-in or a recovery. The relative position
 * makes this box the reference for the version caption, and as a minimum height it grows with the
 * form, taking the caption down with it.
 */
function PhoneLoginLayout({ disabled, children }: { disabled: boolean; children: ReactNode }) {
  return (
    <Box
      component="main"
      sx={{
        position: 'relative',
        minHeight: '100dvh',
        display: 'grid',
        alignContent: 'center',
        px: 3,
        py: 6,
        bgcolor: 'background.paper',
      }}
    >
      <Box sx={{ width: '100%', maxWidth: 420, mx: 'auto' }}>
        <EnvironmentSelector disabled={disabled} />
        <Typography component="h1" variant="h6" sx={{ textAlign: 'center', mt: 3, mb: 3 }}>
          Acesso ao Portal
        </Typography>
        {children}
      </Box>
      <VersionCaption color="text.secondary" />
    </Box>
  );
}

/**
 * Ignores pointer events, so a tap on the caption reaches whatever lies beneath. The role lets
 * screen readers announce the label, which a plain text element may not carry.
 */
function VersionCaption({ color }: { color: string }) {
  return (
    <Typography
      variant="caption"
      role="note"
      aria-label={`Versão ${APP_VERSION_INFO.footerVersion}`}
      sx={{
        // placed at the bottom of the page, not of the window: on a small phone, the version would cover the fields
        position: 'absolute',
        right: 'calc(12px + env(safe-area-inset-right))',
        bottom: 'calc(8px + env(safe-area-inset-bottom))',
        color,
        pointerEvents: 'none',
        userSelect: 'none',
      }}
    >
      {APP_VERSION_INFO.footerVersion}
    </Typography>
  );
}
