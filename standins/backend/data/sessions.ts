import type { PasswordHash } from './people';

/** One account in one Portal on one device. Times are milliseconds since the epoch. */
export interface Session {
  id: string;
  usuario_id: string;
  empresa_id: string;
  /** Browser and device in words. */
  dispositivo: string;
  ip: string | null;
  criada_em: number;
  ultima_atividade_em: number;
  encerrada_em: number | null;
  /** Fixed when the session opens; a later change of policy leaves it alone. */
  duracoes: { access: number; refresh: number; absolute: number | null; inactivity: number | null };
  refresh_ate: number;
  /** When each refresh token was replaced; the present one is not in it. */
  refresh_trocado_em: number[];
  /** Access tokens of an earlier series are refused. */
  serie_access: number;
}

/** Stands for a person for a short while, and for one success only. */
export type OneTimeToken = { usuario_id: string; valido_ate: number } & (
  | { para: 'ESCOLHER_PORTAL' }
  | { para: 'DEFINIR_SENHA' }
  | {
      para: 'RECUPERAR_SESSAO';
      empresa_id: string;
      /** The password that had opened the way, to notice a change since. */
      senha: PasswordHash | null;
      /** The session that asked for a switch of Portal: it ends with the switch. */
      sessao_anterior_id: string | null;
    }
);

export interface SignInFailures {
  em: number[];
  bloqueado_ate: number;
}

/** A phone that holds or held a grant to work offline. */
export interface Device {
  id: string;
  revogado: boolean;
}

/** An app on a phone that wants to hear of new executions. */
export interface PushInstallation {
  id: string;
  sessao_id: string;
  usuario_id: string;
  empresa_id: string;
  fcm_fid: string;
  push_context_id: string;
}

/** Announces new executions to one installation. */
export interface SentPushMessage {
  installation_id: string;
  fcm_fid: string;
  push_context_id: string;
  /** Server, Portal and person. */
  contextKey: string;
  executionIds: string[];
}
