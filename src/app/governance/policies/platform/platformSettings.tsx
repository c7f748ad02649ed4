/** Labels, help texts and layout of all settings in the platform's policy editor. */
import { Alert, Typography } from '@mui/material';
import type { ReactNode } from 'react';
import type { PlatformValues } from '../../../../client/records/securityPolicy';
import { type DurationUnit, durationText, formatMinutes } from '../shared/durations';
import { PolicyNotes } from '../shared/PolicyNotes';
import type { PolicyGroup } from '../shared/policyRules';

/** `units` replaces the rule's own units for entering a duration. */
export type PlatformSetting = [
  label: string,
  help?: string | ((value: number) => string),
  units?: readonly DurationUnit[],
];

/**
 * Partial, because each section or card lists only its own values. The keys are names of policy
 * values, so a misspelled one in PANELS does not compile. Their order matters as well:
 * SettingFields shows the fields in the order in which the keys are written.
 */
export type PlatformSettings = Partial<Record<keyof PlatformValues, PlatformSetting>>;

/**
 * A bordered group of settings under a title of its own. In PANELS, cards put a default that can
 * be turned off beside the maximum that Portals may not exceed, or keep the default and maximum of
 * one time limit together.
 */
export interface PlatformCard {
  /**
   * Also used as the React key among the cards of a section, so two cards of the same section need
   * different titles. The same title may return in another section, as "Padrão dos Portais" does.
   */
  title: string;
  /**
   * SettingCard looks at the first key to tell whether the limit is on, and its switch acts on
   * that key's rule. While that value is null, all fields of the card give way to unlimitedText,
   * so a setting that must stay editable belongs in another card.
   */
  settings: PlatformSettings;
  /** Explains what the settings mean for Portals. */
  note?: string;
  /** Explains what happens without a limit. Only for limits that can be turned off. */
  unlimitedText?: string;
}

/**
 * Either list may be left out; PolicySettingSection then treats it as empty. Settings that stand
 * directly in a section have no switch for "no limit", so an optional limit has to be placed in a
 * card.
 */
export interface PlatformSection {
  title: string;
  description: string;
  /** Settings and cards are each shown side by side on wide screens. */
  settings?: PlatformSettings;
  /**
   * Placed after the direct settings in the same grid. The number of columns depends on the
   * settings alone, so cards without settings beside them are laid out in two columns.
   */
  cards?: PlatformCard[];
}

/**
 * The content of one policy group. The intro and closing are free content around the settings: in
 * PANELS the durations and sessions have an intro, the passwords have a closing, and signIn has
 * neither.
 */
interface PlatformPanel {
  intro?: ReactNode;
  sections: PlatformSection[];
  closing?: ReactNode;
}

/**
 * Checked with satisfies instead of a type annotation, so that the type of PANELS keeps the exact
 * setting names written in it; the check for missing settings below relies on that. Help functions
 * receive the current number: with absolute_session_minutes_max at 129,600 minutes, the text
 * describes 129,600 / 60 / 24 = 90 days. Limits written inside the texts, such as "máx: 90 dias",
 * are fixed and have to be kept in step by hand. That same setting offers only days and hours,
 * while its default uses the units of its rule.
 */
const PANELS = {
  passwords: {
    sections: [
      {
        title: 'Tamanho da senha',
        description: 'Defina o tamanho padrão e os limites que as configurações dos Portais devem respeitar.',
        settings: {
          password_min_length_min: ['Mínimo obrigatório', 'Nenhum Portal pode aceitar tamanho menor'],
          password_min_length_default: ['Padrão dos Portais', 'Aplicado a Portais sem personalização'],
          password_min_length_max: ['Máximo permitido', 'Tamanho máximo que um Portal pode configurar'],
        },
      },
      {
        title: 'Requisitos obrigatórios',
        description:
          'Requisitos ativados aqui valem para todos os Portais. Cada Portal pode exigir requisitos adicionais.',
        settings: {
          password_require_upper_default: ['Exigir letras maiúsculas (A-Z)'],
          password_require_lower_default: ['Exigir letras minúsculas (a-z)'],
          password_require_number_default: ['Exigir números (0-9)'],
          password_require_symbol_default: ['Exigir símbolos ou caracteres especiais (!@#$%...)'],
        },
      },
    ],
    closing: (
      <Alert severity="info">
        A senha pode ter até 64 caracteres e, por segurança, ocupar no máximo 72 bytes em UTF-8. Letras
        acentuadas e emojis podem ocupar mais de um byte; o sistema verifica esse limite ao definir a senha.
      </Alert>
    ),
  },

  signIn: {
    sections: [
      {
        title: 'Tentativas antes do bloqueio',
        description:
          'Quantidade de tentativas com senha incorreta permitidas antes de bloquear temporariamente o acesso.',
        settings: {
          login_max_attempts_default: [
            'Padrão dos Portais',
            'Padrão aplicado aos Portais sem personalização',
          ],
          login_max_attempts_max: [
            'Máximo permitido',
            'Nenhum Portal pode permitir mais tentativas que isso',
          ],
        },
      },
      {
        title: 'Período de contagem das tentativas',
        description: 'Por quanto tempo as tentativas com erro permanecem na contagem.',
        settings: {
          login_window_minutes_min: ['Mínimo obrigatório', 'Nenhum Portal pode ter janela menor'],
          login_window_minutes_default: [
            'Padrão dos Portais',
            (minutes) => `Intervalo: ${formatMinutes(minutes)}`,
          ],
        },
      },
      {
        title: 'Duração do bloqueio',
        description: 'Por quanto tempo um novo acesso fica bloqueado após atingir o limite de tentativas.',
        settings: {
          login_lock_minutes_min: ['Mínimo obrigatório', 'Nenhum Portal pode ter tempo de bloqueio menor'],
          login_lock_minutes_default: [
            'Padrão dos Portais',
            (minutes) => `Duração: ${formatMinutes(minutes)}`,
          ],
        },
      },
    ],
  },

  durations: {
    intro: (
      <Alert severity="info" icon={false}>
        <Typography variant="subtitle2">Como funcionam os prazos de acesso</Typography>
        <PolicyNotes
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
    ),
    sections: [
      {
        title: 'Renovação e retorno ao sistema',
        description:
          'Defina por quanto tempo o acesso é renovado e por quantos dias o usuário pode retornar sem digitar a senha.',
        cards: [
          {
            title: 'Renovação do acesso ativo',
            settings: {
              access_token_minutes_default: ['Padrão dos Portais', 'Padrão recomendado: 15 min'],
              access_token_minutes_max: ['Máximo permitido', 'Teto máximo permitido (máx 15 min)'],
            },
          },
          {
            title: 'Prazo para retornar sem senha',
            settings: {
              refresh_days_default: ['Padrão dos Portais', 'Padrão recomendado: 30 dias'],
              refresh_days_max: ['Máximo permitido', 'Teto máximo permitido (máx 30 dias)'],
            },
          },
        ],
      },
      {
        title: 'Duração máxima da sessão',
        description:
          'Tempo total permitido desde o login. Ao atingir o prazo, o usuário precisa entrar novamente.',
        cards: [
          {
            title: 'Padrão dos Portais',
            unlimitedText: 'Por padrão, as sessões dos Portais não terão expiração absoluta forçada.',
            settings: {
              absolute_session_minutes_default: [
                'Duração Padrão',
                (minutes) => `Equivale a ${durationText(minutes)}`,
              ],
            },
          },
          {
            title: 'Máximo permitido',
            note: 'Portais sem personalização herdam o padrão. Se personalizarem, não poderão ultrapassar este teto máximo.',
            settings: {
              absolute_session_minutes_max: [
                'Teto Permitido aos Portais',
                (minutes) => `Teto configurado: ${durationText(minutes)} (máx: 90 dias)`,
                ['dias', 'horas'],
              ],
            },
          },
        ],
      },
      {
        title: 'Encerramento por inatividade',
        description: 'Encerra sessões sem uso durante o período configurado e protege acessos abandonados.',
        cards: [
          {
            title: 'Padrão dos Portais',
            unlimitedText:
              'Por padrão, a ausência de requisições não encerrará a sessão dos usuários nos Portais.',
            settings: {
              inactivity_minutes_default: [
                'Inatividade Padrão',
                (minutes) => `Equivale a ${durationText(minutes)}`,
              ],
            },
          },
          {
            title: 'Máximo permitido',
            note: 'Portais que personalizarem o tempo de inatividade não poderão configurar valor superior a este limite.',
            settings: {
              inactivity_minutes_max: [
                'Teto de Inatividade',
                (minutes) => `Teto configurado: ${durationText(minutes)} (máx: 30 dias)`,
                ['dias', 'horas', 'minutos'],
              ],
            },
          },
        ],
      },
    ],
  },

  sessions: {
    intro: (
      <Alert severity="info">
        Estes são <strong>limites de segurança</strong> para controlar acessos simultâneos. Abas que
        compartilham a mesma sessão contam como um único acesso; outro navegador, perfil ou dispositivo cria
        uma nova sessão.
      </Alert>
    ),
    sections: [
      {
        title: 'Sessões por usuário',
        description: 'Quantas sessões independentes o mesmo usuário pode manter no Portal por segurança.',
        cards: [
          {
            title: 'Padrão dos Portais',
            unlimitedText: 'Por padrão, usuários dos Portais podem manter sessões ilimitadas.',
            settings: {
              max_sessions_per_user_default: [
                'Quantidade de Sessões',
                (sessions) => `${sessions} sessões por usuário`,
              ],
            },
          },
          {
            title: 'Máximo permitido',
            note: 'Portais que personalizarem o limite de sessões não poderão permitir valor acima deste teto.',
            settings: {
              max_sessions_per_user_max: [
                'Máximo permitido aos Portais',
                'Nenhum Portal pode permitir mais de 20 sessões por usuário',
              ],
            },
          },
        ],
      },
      {
        title: 'Sessões no Portal',
        description: 'Quantas sessões independentes podem permanecer ativas no Portal por segurança.',
        cards: [
          {
            title: 'Padrão dos Portais',
            unlimitedText: 'Por padrão, os Portais operam sem teto global de sessões simultâneas.',
            settings: {
              max_sessions_per_portal_default: [
                'Quantidade Total de Sessões',
                (sessions) => `${sessions} sessões ativas no Portal`,
              ],
            },
          },
          {
            title: 'Máximo permitido',
            note: 'Portais que personalizarem a capacidade total não poderão configurar acima deste teto.',
            settings: {
              max_sessions_per_portal_max: [
                'Máximo permitido aos Portais',
                'Nenhum Portal pode exceder 10.000 sessões ativas',
              ],
            },
          },
        ],
      },
    ],
  },
} satisfies Record<PolicyGroup, PlatformPanel>;

/**
 * The union of the types of all sections in all groups. It is taken from typeof PANELS because
 * PlatformPanel would be of no use here: its settings may hold any policy name, so every name
 * would seem to be present.
 */
type Section = (typeof PANELS)[PolicyGroup]['sections'][number];
/**
 * Collects the setting names of a section or card. A union is handled member by member, so the
 * result joins the names of all sections. A part with settings yields their keys; a part with
 * cards is followed into each card, which has settings and ends the recursion. Settings are tried
 * first, so in a section with both, the names inside its cards would not be counted. The sections
 * in PANELS have one or the other.
 */
type NamesIn<Part> = Part extends { settings: infer Settings }
  ? keyof Settings
  : Part extends { cards: (infer Card)[] }
    ? NamesIn<Card>
    : never;
/**
 * The policy values that no section mentions. With all of them present this is never, and
 * Record<never, never> asks nothing more of PLATFORM_PANELS. If login_window_minutes_min were
 * removed from PANELS, Missing would be that name, and PLATFORM_PANELS would need a property
 * login_window_minutes_min of type never. PANELS has no such property, so the assignment fails and
 * the compiler's message names the forgotten value. A new value in PlatformValues therefore needs
 * its entry in PANELS at the same time.
 */
type Missing = Exclude<keyof PlatformValues, NamesIn<Section>>;

/** Fails to compile if a value of the policy has no setting in `PANELS`. */
export const PLATFORM_PANELS: Record<PolicyGroup, PlatformPanel> & Record<Missing, never> = PANELS;
