/** Why the worker's lists can't be shown or kept on this phone, in words that help. */
import { codeAndMessage, codeOf } from '../../text/data/codedErrors';
import { RoutineOfflineError } from './routinePermission';

interface Explanation {
  message: string;
  /** Opening the vault would help. */
  unlockRequired?: true;
}

const UNLOCK_CANCELLED: Explanation = {
  message:
    'Desbloqueio cancelado. Desbloqueie o aparelho para consultar os dados salvos localmente em Minhas Pendências.',
  unlockRequired: true,
};
const NO_SCREEN_LOCK: Explanation = {
  message:
    'Este aparelho precisa de bloqueio de tela ou biometria ativa para proteger e abrir os dados locais.',
};
const REFUSED: Explanation = {
  message: 'A autorização offline para este usuário e Portal foi recusada ou revogada pelo servidor.',
};
const NOT_ENROLLED: Explanation = {
  message:
    'Este usuário e Portal ainda não possuem autorização offline ativa neste aparelho. Conecte-se para validar.',
};
const KEY_LOST: Explanation = {
  message:
    'A chave de proteção dos dados locais está indisponível. Os arquivos foram preservados. Não limpe os dados nem reinstale o aplicativo; solicite suporte para avaliar a recuperação.',
};

const EXPLANATIONS: Readonly<Partial<Record<string, Explanation>>> = {
  DEVICE_AUTHENTICATION_CANCELLED_OR_FAILED: UNLOCK_CANCELLED,
  DEVICE_AUTHENTICATION_BUSY: UNLOCK_CANCELLED,
  OFFLINE_SCOPE_LOCKED: UNLOCK_CANCELLED,
  DEVICE_AUTHENTICATION_UNAVAILABLE: NO_SCREEN_LOCK,
  DEVICE_AUTHENTICATION_REQUIRED: NO_SCREEN_LOCK,
  OFFLINE_SERVER_AUTHORIZATION_UNAVAILABLE: {
    message:
      'Autorização offline indisponível no servidor selecionado. A consulta online segue normal, mas a cópia local não pôde ser habilitada.',
  },
  OFFLINE_AUTHORIZATION_DENIED: REFUSED,
  OFFLINE_AUTHORIZATION_REVOKED: REFUSED,
  ONLINE_AUTHORIZATION_REVOKED: REFUSED,
  OFFLINE_AUTHORIZATION_EXPIRED: {
    message: 'A autorização offline de 7 dias expirou. Conecte-se à internet para revalidar seu acesso.',
  },
  TIME_UNTRUSTED_REVALIDATE_ONLINE: {
    message: 'O relógio seguro ou reinício do aparelho exige revalidação online antes da consulta offline.',
  },
  OFFLINE_IDENTITY_REQUIRES_REVALIDATION: {
    message:
      'Conecte-se à internet e autentique-se novamente para revalidar o acesso local deste usuário e Portal.',
  },
  OFFLINE_AUTHORIZATION_UNAVAILABLE: NOT_ENROLLED,
  IDENTITY_REQUIRES_ONLINE_LOGIN: NOT_ENROLLED,
  IDENTITY_MISMATCH_REQUIRES_ONLINE_LOGIN: NOT_ENROLLED,
  OFFLINE_SCOPE_NOT_ENROLLED: NOT_ENROLLED,
  CONTEXT_KEY_UNAVAILABLE_DATA_PRESERVED: KEY_LOST,
  CONTEXT_KEY_INVALID_DATA_PRESERVED: KEY_LOST,
  METADATA_KEY_UNAVAILABLE_DATA_PRESERVED: KEY_LOST,
  CONTEXT_KEY_MIGRATION_FAILED_DATA_PRESERVED: KEY_LOST,
  DATABASE_UNAVAILABLE_DATA_PRESERVED: KEY_LOST,
  NATIVE_OFFLINE_FAILURE_DATA_PRESERVED: KEY_LOST,
  SERVER_AUTHORIZATION_NOT_CONFIGURED: {
    message: 'A consulta offline não está habilitada para o ambiente selecionado.',
  },
  OFFLINE_PERMISSION_DENIED: {
    message: 'As permissões autorizadas para uso offline não permitem consultar esta fila.',
  },
  OFFLINE_DATA_NOT_SYNCED: {
    message: 'Sem conexão e sem dados locais sincronizados para esta fila neste dispositivo.',
  },
};

const UNKNOWN: Explanation = {
  message: 'Não foi possível abrir os dados locais de Minhas Pendências neste momento.',
};

/** The shell puts its codes into the message, sometimes among other words. */
export function offlineErrorCode(failure: unknown): string {
  if (failure instanceof RoutineOfflineError) return failure.code;
  return (
    codeOf(failure) ||
    (/\b[A-Z][A-Z\d_]{2,100}\b/.exec(codeAndMessage(failure))?.[0] ?? 'OFFLINE_READ_FAILED')
  );
}

export function mapRoutineOfflineError(failure: unknown): RoutineOfflineError {
  if (failure instanceof RoutineOfflineError) return failure;
  const code = offlineErrorCode(failure);
  const { message, unlockRequired } = EXPLANATIONS[code] ?? UNKNOWN;
  return new RoutineOfflineError(code, message, unlockRequired);
}
