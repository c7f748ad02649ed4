/** Labels and help texts of the Portal's policy editor. */
import { Alert, Typography } from '@mui/material';
import type { ReactNode } from 'react';
import type { PolicyRule } from '../../../../client/records/securityPolicy';
import { PolicyNotes } from '../shared/PolicyNotes';
import type { PolicyGroup } from '../shared/policyRules';

/** In display order. */
export const PORTAL_RULES: Record<PolicyRule, [label: string, description: string]> = {
  password_min_length: [
    'Mínimo de caracteres',
    'Extensão mínima exigida para senhas de usuários deste Portal.',
  ],
  password_require_upper: ['Exigir letra maiúscula', 'Obriga ao menos uma letra maiúscula (A-Z) na senha.'],
  password_require_lower: ['Exigir letra minúscula', 'Obriga ao menos uma letra minúscula (a-z) na senha.'],
  password_require_number: ['Exigir número', 'Obriga ao menos um dígito numérico (0-9) na senha.'],
  password_require_symbol: [
    'Exigir símbolo ou caractere especial',
    'Obriga ao menos um caractere especial (!@#$%^&* etc) na senha.',
  ],
  login_max_attempts: [
    'Tentativas máximas de login',
    'Falhas consecutivas permitidas antes do bloqueio temporário da conta.',
  ],
  login_window_minutes: [
    'Janela de monitoramento',
    'Intervalo de tempo para contabilização das falhas consecutivas.',
  ],
  login_lock_minutes: [
    'Tempo de bloqueio temporário',
    'Duração da suspensão do acesso após exceder o limite de tentativas.',
  ],
  access_token_minutes: [
    'Validade do acesso ativo (Token de Acesso)',
    'Duração da credencial temporária em segundo plano. É renovada automaticamente de forma transparente enquanto a conexão for válida.',
  ],
  refresh_days: [
    'Validade para reconexão sem senha (Token de Renovação)',
    'Período máximo em que o usuário pode reabrir o sistema e continuar conectado sem digitar a senha novamente.',
  ],
  inactivity_minutes: [
    'Desconexão por inatividade',
    'Tempo de ociosidade sem requisições autenticadas antes de desconectar o usuário e solicitar nova senha. Se desativado (Sem limite), a ausência de requisições não desconecta.',
  ],
  absolute_session_minutes: [
    'Duração máxima da sessão (prazo absoluto)',
    'Tempo total máximo de vida da conexão desde o login. Ao vencer, força novo login completo mesmo em uso ininterrupto. Se desativado (Sem limite), não há corte forçado.',
  ],
  max_sessions_per_user: [
    'Sessões simultâneas por usuário',
    'Número máximo de dispositivos ou navegadores conectados simultaneamente pelo mesmo usuário.',
  ],
  max_sessions_per_portal: [
    'Sessões simultâneas totais no Portal',
    'Capacidade máxima global de dispositivos conectados concorrentemente neste Portal.',
  ],
};

/**
 * The text above the rules of one group, as opposed to PORTAL_RULES, which describes the rules one
 * by one. Title and description are plain strings, while the intro may carry markup of its own,
 * hence the wider type.
 */
interface RuleHeading {
  title: string;
  /**
   * Speaks about the group as a whole. Limits and defaults don't belong here, because they come
   * with the policy's state and the rows print them from there.
   */
  description: string;
  /**
   * Left out where title and description say enough. It is then undefined, for which React renders
   * nothing, so it can be placed in JSX without a check.
   */
  intro?: ReactNode;
}

/**
 * The Record type makes the compiler demand a heading for every policy group, so a new group can't
 * be added without one. Only the durations have an intro, since their rules act together: the
 * tokens, the inactivity and the absolute limit can each end a connection. Its notes are numbered
 * and appear in the order in which they are written here. They repeat in short what PORTAL_RULES
 * says about the same rules, so a change in how sessions end has to reach both texts. The elements
 * are created once, when the module loads, and therefore can't show values of a particular Portal.
 */
export const RULE_HEADINGS: Record<PolicyGroup, RuleHeading> = {
  passwords: {
    title: 'Requisitos de senhas',
    description: 'Regras exigidas para criação, alteração e redefinição de senhas de usuários deste Portal.',
  },

  signIn: {
    title: 'Proteção contra força bruta no login',
    description: 'Controle de bloqueio temporário após tentativas consecutivas incorretas de autenticação.',
  },

  durations: {
    title: 'Duração e inatividade das sessões',
    description:
      'Defina por quanto tempo os usuários permanecem conectados e quando o sistema exige nova autenticação.',
    intro: (
      <Alert severity="info" icon={false}>
        <Typography variant="subtitle2">Como funcionam os prazos de conexão:</Typography>
        <PolicyNotes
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
    ),
  },

  sessions: {
    title: 'Limites de sessões simultâneas',
    description: 'Controle do número de navegadores ou dispositivos conectados concorrentemente.',
  },
};
