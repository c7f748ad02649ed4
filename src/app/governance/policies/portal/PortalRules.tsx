/** What a Portal can demand by itself, under the tabs of its screen. */
import { Alert, Stack, Typography } from '@mui/material';
import type { ReactNode } from 'react';
import { Notes } from '../shared/Notes';
import { NumberRow, OptionalDurationRow, OptionalNumberRow, RequirementRow } from './ruleRows';
import type { PortalPolicyEditing } from './SettingRow';

/**
 * Each group of rules hands this object on to its rows untouched, so all tabs work on the same
 * edits and switching between them needs no copying.
 */
interface RulesProps {
  editing: PortalPolicyEditing;
}

/**
 * The rule name decides which value a row reads and changes, while label and description are only
 * text. A mismatch between them compiles without complaint, so check both when you copy a row. The
 * length is a number that always applies; the four character classes are separate requirements
 * that can be combined freely.
 */
export function PasswordRules({ editing }: RulesProps) {
  return (
    <Rules
      title="Requisitos de senhas"
      description="Regras exigidas para criação, alteração e redefinição de senhas de usuários deste Portal."
    >
      <NumberRow
        editing={editing}
        rule="password_min_length"
        label="Mínimo de caracteres"
        description="Extensão mínima exigida para senhas de usuários deste Portal."
      />
      <RequirementRow
        editing={editing}
        rule="password_require_upper"
        label="Exigir letra maiúscula"
        description="Obriga ao menos uma letra maiúscula (A-Z) na senha."
      />
      <RequirementRow
        editing={editing}
        rule="password_require_lower"
        label="Exigir letra minúscula"
        description="Obriga ao menos uma letra minúscula (a-z) na senha."
      />
      <RequirementRow
        editing={editing}
        rule="password_require_number"
        label="Exigir número"
        description="Obriga ao menos um dígito numérico (0-9) na senha."
      />
      <RequirementRow
        editing={editing}
        rule="password_require_symbol"
        label="Exigir símbolo ou caractere especial"
        description="Obriga ao menos um caractere especial (!@#$%^&* etc) na senha."
      />
    </Rules>
  );
}

/**
 * The three numbers describe one mechanism and are best read together. Going by their
 * descriptions, 5 attempts, a window of 15 and a lock of 30 mean that failures are counted over 15
 * minutes and that exceeding 5 suspends access for 30. Nothing is counted or locked here, the rows
 * only edit the values. They use the plain number row, so none of them offers a state without a
 * limit.
 */
export function SignInRules({ editing }: RulesProps) {
  return (
    <Rules
      title="Proteção contra força bruta no login"
      description="Controle de bloqueio temporário após tentativas consecutivas incorretas de autenticação."
    >
      <NumberRow
        editing={editing}
        rule="login_max_attempts"
        label="Tentativas máximas de login"
        description="Falhas consecutivas permitidas antes do bloqueio temporário da conta."
      />
      <NumberRow
        editing={editing}
        rule="login_window_minutes"
        label="Janela de monitoramento"
        description="Intervalo de tempo para contabilização das falhas consecutivas."
      />
      <NumberRow
        editing={editing}
        rule="login_lock_minutes"
        label="Tempo de bloqueio temporário"
        description="Duração da suspensão do acesso após exceder o limite de tentativas."
      />
    </Rules>
  );
}

/**
 * Mixes units on purpose of the rules themselves: the access token is set in minutes and the
 * renewal in days, both as plain numbers, while the last two rules are durations that may be
 * switched off. Those are named in minutes whatever unit is picked, so 2 days correspond to 2880.
 * Their descriptions explain what happens without a limit and need to change along with that
 * behaviour.
 */
export function DurationRules({ editing }: RulesProps) {
  // The first note is a fragment because it contains bold text, the others are plain strings. The
  // explicit space before the second bold term is needed, as JSX drops whitespace at a line break
  // and the words would run together. The titles are object keys, so two notes can't share one,
  // and their order in the object matters for a numbered list.
  return (
    <Rules
      title="Duração e inatividade das sessões"
      description="Defina por quanto tempo os usuários permanecem conectados e quando o sistema exige nova autenticação."
    >
      <Alert severity="info" icon={false}>
        <Typography variant="subtitle2">Como funcionam os prazos de conexão:</Typography>
        <Notes
          isNumbered
          notes={{
            'Validade da Autenticação': (
              <>
                O <strong>Token de Acesso</strong> renova silenciosamente em segundo plano. O{' '}
                <strong>Token de Renovação</strong> define quantos dias o usuário pode ficar sem acessar antes
                de precisar digitar a senha novamente.
              </>
            ),
            'Desconexão por Inatividade':
              'Encerra a sessão se o usuário passar o período configurado sem realizar requisições autenticadas à API. Protege acessos abandonados.',
            'Prazo Absoluto da Sessão':
              'Limite máximo inegociável de vida útil da conexão desde o login. Ao atingir o prazo, exige nova autenticação mesmo em uso ininterrupto.',
          }}
        />
      </Alert>
      <NumberRow
        editing={editing}
        rule="access_token_minutes"
        label="Validade do acesso ativo (Token de Acesso)"
        description="Duração da credencial temporária em segundo plano. É renovada automaticamente de forma transparente enquanto a conexão for válida."
      />
      <NumberRow
        editing={editing}
        rule="refresh_days"
        label="Validade para reconexão sem senha (Token de Renovação)"
        description="Período máximo em que o usuário pode reabrir o sistema e continuar conectado sem digitar a senha novamente."
      />
      <OptionalDurationRow
        editing={editing}
        rule="inactivity_minutes"
        units={['minutos', 'horas', 'dias']}
        label="Desconexão por inatividade"
        description="Tempo de ociosidade sem requisições autenticadas antes de desconectar o usuário e solicitar nova senha. Se desativado (Sem limite), a ausência de requisições não desconecta."
      />
      <OptionalDurationRow
        editing={editing}
        rule="absolute_session_minutes"
        units={['horas', 'dias', 'minutos']}
        label="Duração máxima da sessão (prazo absoluto)"
        description="Tempo total máximo de vida da conexão desde o login. Ao vencer, força novo login completo mesmo em uso ininterrupto. Se desativado (Sem limite), não há corte forçado."
      />
    </Rules>
  );
}

/**
 * Both limits are counts rather than durations and each can be switched off by itself. One applies
 * to a single user, the other to the Portal as a whole: with 3 per user and 100 in total, a user
 * with one session could still meet a full Portal.
 */
export function SessionRules({ editing }: RulesProps) {
  return (
    <Rules
      title="Limites de sessões simultâneas"
      description="Controle do número de navegadores ou dispositivos conectados concorrentemente."
    >
      <OptionalNumberRow
        editing={editing}
        rule="max_sessions_per_user"
        label="Sessões simultâneas por usuário"
        description="Número máximo de dispositivos ou navegadores conectados simultaneamente pelo mesmo usuário."
      />
      <OptionalNumberRow
        editing={editing}
        rule="max_sessions_per_portal"
        label="Sessões simultâneas totais no Portal"
        description="Capacidade máxima global de dispositivos conectados concorrentemente neste Portal."
      />
    </Rules>
  );
}

/**
 * Gives the four groups the same heading and spacing. It can stand below its callers because
 * function declarations are hoisted; turned into a constant, it would still work only because the
 * callers run after the module has loaded.
 */
function Rules({
  title,
  description,
  children,
}: {
  title: string;
  description: string;
  /**
   * Rows and alerts should be passed directly: the stack spaces its immediate child elements, so a
   * wrapper around several rows would remove the gaps between them.
   */
  children: ReactNode;
}) {
  // Title and description share a div so that the stack treats them as one item and puts no gap
  // between them. The title is an h2, which leaves h3 for headings within the group.
  return (
    <Stack spacing={2}>
      <div>
        <Typography component="h2" variant="h6">
          {title}
        </Typography>
        <Typography color="textSecondary">{description}</Typography>
      </div>
      {children}
    </Stack>
  );
}
