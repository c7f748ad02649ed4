/** Why an execution can't be filled on this phone, in words that say first what becomes of the worker's answers. */
import { codeAndMessage } from '../../text/data/codedErrors';

export type OfflineAvailability =
  { state: 'preparing' } | { state: 'ready' } | { state: 'unavailable'; reason: string };

/** The phone's store could not do it this time, and may the next. */
const PASSING_FAULT = /NATIVE_OFFLINE_FAILURE|OFFLINE_TRANSACTION_(BUSY|CLOSED)/;

export const isPassingFault = (failure: unknown): boolean => PASSING_FAULT.test(codeAndMessage(failure));

const LACKING_IMAGES = /ILLUSTRATION/;

/** Nobody has begun the phone's copy, whose images have got lost; the server has them. */
export const lacksImages = (failure: unknown): boolean => LACKING_IMAGES.test(codeAndMessage(failure));

/** The first that fits counts: a family of codes comes after those of it that have a reason of their own. */
const REASONS: readonly [codes: RegExp, reason: string][] = [
  [
    PASSING_FAULT,
    'O armazenamento deste aparelho falhou. O que já foi gravado permanece preservado; se o aviso continuar, abra novamente o formulário.',
  ],
  [
    LACKING_IMAGES,
    'As imagens necessárias ainda não estão disponíveis neste aparelho. Conecte-se para concluir a preparação; suas respostas permanecem preservadas.',
  ],
  [
    /LOCALFIRST_MEDIA_ALREADY_SYNCED/,
    'Esta mídia já foi enviada para sincronização e não pode ser removida localmente.',
  ],
  [
    /LOCALFIRST_MEDIA_PENDING_CUSTODY/,
    'Há fotografias aguardando confirmação de custódia local. Conclua ou remova as fotos pendentes antes de finalizar.',
  ],
  [
    /DBFIRST_DISABLED/,
    'O processamento automático está desativado. O pacote e as respostas permanecem no aparelho.',
  ],
  [
    /DBFIRST_(SCOPE|BINDING|REQUIRED|PREPARATION|SNAPSHOT|EXECUTION_STATE|POLICY_LOCKED)/,
    'O envio exige validação de acesso ou da preparação. O trabalho local permanece preservado, sem substituir dados do servidor.',
  ],
  [
    /DBFIRST_/,
    'O processamento ainda não foi confirmado. O pacote permanece no aparelho para nova tentativa segura.',
  ],
  [
    /LOCALFIRST_EXECUTION_REMOVED/,
    'A execução foi excluída no servidor. O pacote e as respostas permanecem neste aparelho; é necessária análise para recuperação.',
  ],
  [
    /LOCALFIRST_PREPARATION_(INVALIDATED|CONTEXT_REQUIRED)/,
    'A preparação foi substituída no servidor. Seu trabalho foi preservado neste aparelho e precisa de análise antes de qualquer envio.',
  ],
  [
    /LOCALFIRST_EXECUTION_CANCELLED/,
    'Esta execução foi cancelada no servidor. As respostas e fotografias locais permanecem preservadas neste aparelho para consulta ou descarte na Fila de envio.',
  ],
  [
    /LOCALFIRST_(EXECUTION_(FINALIZED|AWAITING_REVIEW|REJECTED)|REVISION_CONFLICT|ACCESS_CHANGED)/,
    'Há conflito com o servidor. A execução finalizada e suas respostas permanecem guardadas neste aparelho para análise.',
  ],
  [
    /LOCALFIRST_(RECOVERY_REQUIRED|RECEIPT_INVALID|QUEUE_INVALID|PACKAGE_INVALID|PACKAGE_LIMIT|FAILED|NOT_SENDABLE)/,
    'Falha recuperável na sincronização. O pacote local permanece guardado neste aparelho; valide o acesso e tente novamente.',
  ],
  [
    /LOCALFIRST_NOT_EDITABLE/,
    'Esta execução já foi finalizada no aparelho e não pode receber novas alterações.',
  ],
  [
    /LOCALFIRST_DISABLED/,
    'A sincronização local está desativada. Os dados já gravados permanecem no aparelho.',
  ],
  [
    /LOCALFIRST_(NOT_PREPARED|PREFLIGHT_MISMATCH|STRUCTURE_INVALID|STRUCTURE_UNSUPPORTED|GEO_UNSUPPORTED|PREPARATION_INVALID|QUESTION_INVALID|CONTEXT_UNSUPPORTED)/,
    'Esta execução não possui preparação local válida. Conecte-se e prepare uma execução elegível antes do preenchimento.',
  ],
  [
    /LOCALFIRST_(REQUIRED_MISSING|NOT_STARTED)/,
    'Há respostas obrigatórias pendentes. Complete o formulário neste aparelho antes de finalizar.',
  ],
  [
    /LOCALFIRST_(GRANT_BINDING_INVALID|FINISH_DENIED|CONTEXT_CHANGED|IDENTITY_UNAVAILABLE)/,
    'Valide o usuário, Portal e autorização deste aparelho. Os dados locais já gravados permanecem preservados.',
  ],
  [
    /LOCALFIRST_/,
    'Não foi possível verificar esta execução local agora. Os dados já gravados permanecem no aparelho para recuperação.',
  ],
  [
    /START2_DISABLED|OFFLINE_PENDING_FORMS_SYNC_DISABLED/,
    'O início offline está desativado. As respostas locais foram preservadas.',
  ],
  [
    /START2_CONFLICT|OFFLINE_REVISION_CONFLICT/,
    'Há conflito com o servidor. As respostas deste aparelho foram preservadas.',
  ],
  [
    /START2_SUSPENDED/,
    'A sincronização está suspensa. Conecte-se e valide o acesso; os dados locais foram preservados.',
  ],
  [
    /OFFLINE_EXECUTION_NOT_CONFIRMED/,
    'O servidor ainda não confirmou o andamento da execução. Conecte-se e tente novamente.',
  ],
  [
    /UNSUPPORTED/,
    'O contrato legado cobre texto curto; este formulário ainda não possui contrato offline neste servidor e continua disponível com conexão.',
  ],
  [
    /AUTHORIZATION|REVALIDATION|PERMISSION|GRANT/,
    'Valide a autorização offline deste usuário e Portal com internet.',
  ],
  [/AUTHENTICATION|LOCKED/, 'Desbloqueie o acesso local para verificar a cópia offline.'],
  [/PREPARATION/, 'Há perguntas sem preparação offline. Conecte-se e tente novamente.'],
  [/CONTEXT|IDENTITY/, 'O contexto mudou. Abra novamente no servidor e Portal corretos.'],
];

const UNKNOWN_REASON = 'Não foi possível confirmar a cópia local. Conecte-se e abra novamente o formulário.';

export function offlineUnavailableReason(failure: unknown): OfflineAvailability & { state: 'unavailable' } {
  const text = codeAndMessage(failure);
  const [, reason = UNKNOWN_REASON] = REASONS.find(([codes]) => codes.test(text)) ?? [];
  return { state: 'unavailable', reason };
}

const WITHOUT_RIGHT =
  /AUTHORIZATION|REVALIDATION|CONTEXT_CHANGED|NOT_AUTHORIZED|GRANT_|UNAUTHORIZED|FORBIDDEN/i;

/** Whether the same save may succeed once the worker has opened the vault. */
export function isRetryableAfterUnlock(failure: unknown): boolean {
  const text = codeAndMessage(failure);
  return !WITHOUT_RIGHT.test(text) && /OFFLINE_(SCOPE_LOCKED|TRANSACTION_BUSY|TRANSACTION_CLOSED)/.test(text);
}

/**
 * An open form can be filled all the same: it offers to open the vault as soon as something can't be stored, and a
 * picture that got lost says so in its place.
 */
export const leavesFormOpen = (failure: unknown): boolean =>
  /OFFLINE_SCOPE_LOCKED|DEVICE_AUTHENTICATION_(CANCELLED|BUSY)|ILLUSTRATIONS_NOT_READY/.test(
    codeAndMessage(failure),
  );
