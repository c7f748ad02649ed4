import type { PasswordHash } from './people';

/** A user who is signed in to one Portal on one device. Times are in milliseconds since the epoch. */
export interface Session {
  id: string;
  usuario_id: string;
  empresa_id: string;
  /** Browser and device, as text to display. */
  dispositivo: string;
  ip: string | null;
  criada_em: number;
  ultima_atividade_em: number;
  encerrada_em: number | null;
  /** Lifetimes, set when the session starts. Later changes of the security policy don't affect it. */
  duracoes: { access: number; refresh: number; absolute: number | null; inactivity: number | null };
  refresh_ate: number;
  /** Times at which earlier refresh tokens were replaced; the current token isn't included. */
  refresh_trocado_em: number[];
  /** Version of the access token: tokens of earlier versions are refused. */
  serie_access: number;
}

/** A short-lived token for one purpose (`para`). Once it has succeeded, it can't be used again. */
export type OneTimeToken = { usuario_id: string; valido_ate: number } & (
  | { para: 'ESCOLHER_PORTAL' }
  | { para: 'DEFINIR_SENHA' }
  | {
      para: 'RECUPERAR_SESSAO';
      empresa_id: string;
      /** The password at the time of signing in, to notice that it was changed since. */
      senha: PasswordHash | null;
      /** The session from which the user switches to another Portal. It ends when the switch succeeds. */
      sessao_anterior_id: string | null;
    }
);

export interface SignInFailures {
  em: number[];
  bloqueado_ate: number;
}

/** A phone that has or had an offline grant. */
export interface Device {
  id: string;
  revogado: boolean;
}

/** An installed app that receives push messages about new executions. */
export interface PushInstallation {
  id: string;
  sessao_id: string;
  usuario_id: string;
  empresa_id: string;
  fcm_fid: string;
  push_context_id: string;
}

/** A push message about new executions, sent to one installed app. */
export interface SentPushMessage {
  installation_id: string;
  fcm_fid: string;
  push_context_id: string;
  /** Ids of server, Portal and user. */
  contextKey: string;
  executionIds: string[];
}
