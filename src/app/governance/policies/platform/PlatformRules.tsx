/** What the platform sets for all Portals, under the tabs of its screen. */
import { Alert, Typography } from '@mui/material';
import { durationText, minutesText } from '../shared/durations';
import { Notes } from '../shared/Notes';
import {
  DurationSetting,
  NumberSetting,
  OptionalDefault,
  type PlatformPolicyEditing,
  RequirementSetting,
  SettingCard,
  SettingSection,
} from './settings';

/**
 * Shared by the four rule components below. The editing object is handed on as it is to each
 * setting control, which picks its own value by name or rule, so none of these components keeps a
 * copy of the policy.
 */
interface RulesProps {
  editing: PlatformPolicyEditing;
}

/**
 * Puts the three password lengths side by side and the four character requirements below them. The
 * default length has to lie between the minimum and the maximum, so raising
 * password_min_length_min to 12 while the default is lower makes the default invalid, not the
 * minimum. A length is addressed by its full setting name with _min, _default or _max, a
 * requirement by its rule name without a suffix.
 */
export function PlatformPasswordRules({ editing }: RulesProps) {
  // The alert names characters and bytes separately because UTF-8 needs more than one byte for an
  // accented letter. A password of 40 letters é stays under 64 characters but takes 80 bytes,
  // which is over 72. The length settings count characters and cannot express that. Both numbers
  // are fixed text and do not follow the edited policy.
  return (
    <>
      <SettingSection
        title="Tamanho da senha"
        description="Defina o tamanho padrão e os limites que as configurações dos Portais devem respeitar."
        columns={3}
      >
        <NumberSetting
          editing={editing}
          name="password_min_length_min"
          label="Mínimo obrigatório"
          help="Nenhum Portal pode aceitar tamanho menor"
        />
        <NumberSetting
          editing={editing}
          name="password_min_length_default"
          label="Padrão dos Portais"
          help="Aplicado a Portais sem personalização"
        />
        <NumberSetting
          editing={editing}
          name="password_min_length_max"
          label="Máximo permitido"
          help="Tamanho máximo que um Portal pode configurar"
        />
      </SettingSection>
      <SettingSection
        title="Requisitos obrigatórios"
        description="Requisitos ativados aqui valem para todos os Portais. Cada Portal pode exigir requisitos adicionais."
      >
        <RequirementSetting
          editing={editing}
          rule="password_require_upper"
          label="Exigir letras maiúsculas (A-Z)"
        />
        <RequirementSetting
          editing={editing}
          rule="password_require_lower"
          label="Exigir letras minúsculas (a-z)"
        />
        <RequirementSetting editing={editing} rule="password_require_number" label="Exigir números (0-9)" />
        <RequirementSetting
          editing={editing}
          rule="password_require_symbol"
          label="Exigir símbolos ou caracteres especiais (!@#$%...)"
        />
      </SettingSection>
      <Alert severity="info">
        A senha pode ter até 64 caracteres e, por segurança, ocupar no máximo 72 bytes em UTF-8. Letras
        acentuadas e emojis podem ocupar mais de um byte; o sistema verifica esse limite ao definir a senha.
      </Alert>
    </>
  );
}

/**
 * Each section pairs a default with the one bound that keeps Portals from being laxer. More
 * attempts are laxer, so attempts have a maximum; a shorter counting window or a shorter lock is
 * laxer, so these two have a minimum. With a window minimum of 5, validatePlatformPolicy reports
 * an error for a default of 4.
 */
export function PlatformSignInRules({ editing }: RulesProps) {
  // Read from the policy being edited on each render, so the two help texts describe the number
  // now in the form. The local name window hides the browser's global window inside this
  // component; code added here that needs the global has to use globalThis or rename the number.
  const { login_window_minutes_default: window, login_lock_minutes_default: lock } = editing.policy;
  return (
    <>
      <SettingSection
        title="Tentativas antes do bloqueio"
        description="Quantidade de tentativas com senha incorreta permitidas antes de bloquear temporariamente o acesso."
      >
        <NumberSetting
          editing={editing}
          name="login_max_attempts_default"
          label="Padrão dos Portais"
          help="Padrão aplicado aos Portais sem personalização"
        />
        <NumberSetting
          editing={editing}
          name="login_max_attempts_max"
          label="Máximo permitido"
          help="Nenhum Portal pode permitir mais tentativas que isso"
        />
      </SettingSection>
      <SettingSection
        title="Período de contagem das tentativas"
        description="Por quanto tempo as tentativas com erro permanecem na contagem."
      >
        <NumberSetting
          editing={editing}
          name="login_window_minutes_min"
          unit="min"
          label="Mínimo obrigatório"
          help="Nenhum Portal pode ter janela menor"
        />
        <NumberSetting
          editing={editing}
          name="login_window_minutes_default"
          unit="min"
          label="Padrão dos Portais"
          help={`Intervalo: ${minutesText(window)}`}
        />
      </SettingSection>
      <SettingSection
        title="Duração do bloqueio"
        description="Por quanto tempo um novo acesso fica bloqueado após atingir o limite de tentativas."
      >
        <NumberSetting
          editing={editing}
          name="login_lock_minutes_min"
          unit="min"
          label="Mínimo obrigatório"
          help="Nenhum Portal pode ter tempo de bloqueio menor"
        />
        <NumberSetting
          editing={editing}
          name="login_lock_minutes_default"
          unit="min"
          label="Padrão dos Portais"
          help={`Duração: ${minutesText(lock)}`}
        />
      </SettingSection>
    </>
  );
}

/**
 * Access renewal and the time for returning without a password are plain numbers, in minutes and
 * in days. The maximum session and inactivity are held in minutes but use DurationSetting with a
 * list of units: 90 days is 90 × 24 × 60 = 129,600 minutes, and 30 days is 43,200. Only these two
 * have their default inside OptionalDefault, since that default can be switched off; their maxima
 * stay in a plain SettingCard.
 */
export function PlatformDurationRules({ editing }: RulesProps) {
  // Needed here only for the help texts. A default whose limit is off is null, and the children of
  // OptionalDefault are built before OptionalDefault itself runs, so durationText is called with
  // that null too, whether or not the field is then shown.
  const { policy } = editing;
  // The notes are an object, and JavaScript keeps string keys in the order they are written, so a
  // walk over them meets renewal, then inactivity, then maximum duration. A key that looks like an
  // integer would jump to the front.
  return (
    <>
      <Alert severity="info" icon={false}>
        <Typography variant="subtitle2">Como funcionam os prazos de acesso</Typography>
        <Notes
          isNumbered
          notes={{
            'Renovação do acesso':
              'Mantém o acesso ativo e define por quanto tempo o usuário pode ficar sem retornar antes de precisar digitar a senha novamente.',
            Inatividade: 'Encerra a sessão quando não há uso do Tovalin durante o período configurado.',
            'Duração máxima':
              'Encerra a sessão ao atingir o tempo total definido, mesmo que o usuário continue utilizando o sistema.',
          }}
        />
      </Alert>
      <SettingSection
        title="Renovação e retorno ao sistema"
        description="Defina por quanto tempo o acesso é renovado e por quantos dias o usuário pode retornar sem digitar a senha."
      >
        <SettingCard title="Renovação do acesso ativo">
          <NumberSetting
            editing={editing}
            name="access_token_minutes_default"
            unit="min"
            label="Padrão dos Portais"
            help="Padrão recomendado: 15 min"
          />
          <NumberSetting
            editing={editing}
            name="access_token_minutes_max"
            unit="min"
            label="Máximo permitido"
            help="Teto máximo permitido (máx 15 min)"
          />
        </SettingCard>
        <SettingCard title="Prazo para retornar sem senha">
          <NumberSetting
            editing={editing}
            name="refresh_days_default"
            unit="dias"
            label="Padrão dos Portais"
            help="Padrão recomendado: 30 dias"
          />
          <NumberSetting
            editing={editing}
            name="refresh_days_max"
            unit="dias"
            label="Máximo permitido"
            help="Teto máximo permitido (máx 30 dias)"
          />
        </SettingCard>
      </SettingSection>
      <SettingSection
        title="Duração máxima da sessão"
        description="Tempo total permitido desde o login. Ao atingir o prazo, o usuário precisa entrar novamente."
      >
        <OptionalDefault
          editing={editing}
          rule="absolute_session_minutes"
          unlimitedText="Por padrão, as sessões dos Portais não terão expiração absoluta forçada."
        >
          <DurationSetting
            editing={editing}
            name="absolute_session_minutes_default"
            units={['horas', 'dias', 'minutos']}
            label="Duração Padrão"
            help={`Equivale a ${durationText(policy.absolute_session_minutes_default)}`}
          />
        </OptionalDefault>
        <SettingCard
          title="Máximo permitido"
          note="Portais sem personalização herdam o padrão. Se personalizarem, não poderão ultrapassar este teto máximo."
        >
          <DurationSetting
            editing={editing}
            name="absolute_session_minutes_max"
            units={['dias', 'horas']}
            label="Teto Permitido aos Portais"
            help={`Teto configurado: ${durationText(policy.absolute_session_minutes_max)} (máx: 90 dias)`}
          />
        </SettingCard>
      </SettingSection>
      <SettingSection
        title="Encerramento por inatividade"
        description="Encerra sessões sem uso durante o período configurado e protege acessos abandonados."
      >
        <OptionalDefault
          editing={editing}
          rule="inactivity_minutes"
          unlimitedText="Por padrão, a ausência de requisições não encerrará a sessão dos usuários nos Portais."
        >
          <DurationSetting
            editing={editing}
            name="inactivity_minutes_default"
            units={['minutos', 'horas', 'dias']}
            label="Inatividade Padrão"
            help={`Equivale a ${durationText(policy.inactivity_minutes_default)}`}
          />
        </OptionalDefault>
        <SettingCard
          title="Máximo permitido"
          note="Portais que personalizarem o tempo de inatividade não poderão configurar valor superior a este limite."
        >
          <DurationSetting
            editing={editing}
            name="inactivity_minutes_max"
            units={['dias', 'horas', 'minutos']}
            label="Teto de Inatividade"
            help={`Teto configurado: ${durationText(policy.inactivity_minutes_max)} (máx: 30 dias)`}
          />
        </SettingCard>
      </SettingSection>
    </>
  );
}

/**
 * Both sections have the same shape, once for the sessions of one user and once for those of a
 * whole Portal. OptionalDefault takes the rule name, such as max_sessions_per_user, and wraps the
 * field of the matching _default value. The _max field sits in a card outside of it, so turning
 * the default limit off does not touch the ceiling.
 */
export function PlatformSessionRules({ editing }: RulesProps) {
  // Feeds the two help texts that repeat a default as a sentence: a value of 3 reads "3 sessões
  // por usuário". They are rebuilt on each render and so follow the field while it is edited.
  const { policy } = editing;
  // The 20 and the 10.000 in the help of the two maxima are fixed text, as are the 15 min and 30
  // dias in PlatformDurationRules. When the permitted range changes, these sentences have to be
  // changed by hand.
  return (
    <>
      <Alert severity="info">
        Estes são <strong>limites de segurança</strong> para controlar acessos simultâneos. Abas que
        compartilham a mesma sessão contam como um único acesso; outro navegador, perfil ou dispositivo cria
        uma nova sessão.
      </Alert>
      <SettingSection
        title="Sessões por usuário"
        description="Quantas sessões independentes o mesmo usuário pode manter no Portal por segurança."
      >
        <OptionalDefault
          editing={editing}
          rule="max_sessions_per_user"
          unlimitedText="Por padrão, usuários dos Portais podem manter sessões ilimitadas."
        >
          <NumberSetting
            editing={editing}
            name="max_sessions_per_user_default"
            label="Quantidade de Sessões"
            help={`${policy.max_sessions_per_user_default} sessões por usuário`}
          />
        </OptionalDefault>
        <SettingCard
          title="Máximo permitido"
          note="Portais que personalizarem o limite de sessões não poderão permitir valor acima deste teto."
        >
          <NumberSetting
            editing={editing}
            name="max_sessions_per_user_max"
            label="Máximo permitido aos Portais"
            help="Nenhum Portal pode permitir mais de 20 sessões por usuário"
          />
        </SettingCard>
      </SettingSection>
      <SettingSection
        title="Sessões no Portal"
        description="Quantas sessões independentes podem permanecer ativas no Portal por segurança."
      >
        <OptionalDefault
          editing={editing}
          rule="max_sessions_per_portal"
          unlimitedText="Por padrão, os Portais operam sem teto global de sessões simultâneas."
        >
          <NumberSetting
            editing={editing}
            name="max_sessions_per_portal_default"
            label="Quantidade Total de Sessões"
            help={`${policy.max_sessions_per_portal_default} sessões ativas no Portal`}
          />
        </OptionalDefault>
        <SettingCard
          title="Máximo permitido"
          note="Portais que personalizarem a capacidade total não poderão configurar acima deste teto."
        >
          <NumberSetting
            editing={editing}
            name="max_sessions_per_portal_max"
            label="Máximo permitido aos Portais"
            help="Nenhum Portal pode exceder 10.000 sessões ativas"
          />
        </SettingCard>
      </SettingSection>
    </>
  );
}
