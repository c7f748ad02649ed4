/** Why an execution can't be filled on this phone, in words that say first what becomes of the worker's answers. */
import { codeAndMessage } from '../../text/data/codedErrors';

export type OfflineAvailability =
  { state: 'preparing' } | { state: 'ready' } | { state: 'unavailable'; reason: string };

/** The phone's store could not do it this time, and may the next. */
const STORE_FAILED =
  'O armazenamento deste aparelho falhou. O que já foi gravado permanece preservado; se o aviso continuar, abra novamente o formulário.';

/** Nobody has begun the phone's copy, whose images have got lost; the server has them. */
const LACKS_IMAGES =
  'As imagens necessárias ainda não estão disponíveis neste aparelho. Conecte-se para concluir a preparação; suas respostas permanecem preservadas.';

/**
 * Each sentence with its codes. Newer servers and phones add codes: one that isn't listed is told as the longest
 * beginning of it that is, as `LOCALFIRST` or `DBFIRST_SCOPE`, and else as unknown.
 */
const REASONS: Readonly<Record<string, readonly string[]>> = {
  [STORE_FAILED]: ['NATIVE_OFFLINE_FAILURE', 'OFFLINE_TRANSACTION_BUSY', 'OFFLINE_TRANSACTION_CLOSED'],
  [LACKS_IMAGES]: ['ILLUSTRATION', 'ILLUSTRATIONS'],
  'Esta mídia já foi enviada para sincronização e não pode ser removida localmente.': [
    'LOCALFIRST_MEDIA_ALREADY_SYNCED',
  ],
  'Há fotografias aguardando confirmação de custódia local. Conclua ou remova as fotos pendentes antes de finalizar.':
    ['LOCALFIRST_MEDIA_PENDING_CUSTODY'],
  'O processamento automático está desativado. O pacote e as respostas permanecem no aparelho.': [
    'DBFIRST_DISABLED',
  ],
  'O envio exige validação de acesso ou da preparação. O trabalho local permanece preservado, sem substituir dados do servidor.':
    [
      'DBFIRST_BINDING',
      'DBFIRST_EXECUTION_STATE',
      'DBFIRST_POLICY_LOCKED',
      'DBFIRST_PREPARATION',
      'DBFIRST_REQUIRED',
      'DBFIRST_SCOPE',
      'DBFIRST_SNAPSHOT',
    ],
  'O processamento ainda não foi confirmado. O pacote permanece no aparelho para nova tentativa segura.': [
    'DBFIRST',
  ],
  'A execução foi excluída no servidor. O pacote e as respostas permanecem neste aparelho; é necessária análise para recuperação.':
    ['LOCALFIRST_EXECUTION_REMOVED'],
  'A preparação foi substituída no servidor. Seu trabalho foi preservado neste aparelho e precisa de análise antes de qualquer envio.':
    ['LOCALFIRST_PREPARATION_CONTEXT_REQUIRED', 'LOCALFIRST_PREPARATION_INVALIDATED'],
  'Esta execução foi cancelada no servidor. As respostas e fotografias locais permanecem preservadas neste aparelho para consulta ou descarte na Fila de envio.':
    ['LOCALFIRST_EXECUTION_CANCELLED'],
  'Há conflito com o servidor. A execução finalizada e suas respostas permanecem guardadas neste aparelho para análise.':
    [
      'LOCALFIRST_ACCESS_CHANGED',
      'LOCALFIRST_EXECUTION_AWAITING_REVIEW',
      'LOCALFIRST_EXECUTION_FINALIZED',
      'LOCALFIRST_EXECUTION_REJECTED',
      'LOCALFIRST_REVISION_CONFLICT',
    ],
  'Falha recuperável na sincronização. O pacote local permanece guardado neste aparelho; valide o acesso e tente novamente.':
    [
      'LOCALFIRST_FAILED',
      'LOCALFIRST_NOT_SENDABLE',
      'LOCALFIRST_PACKAGE_INVALID',
      'LOCALFIRST_PACKAGE_LIMIT',
      'LOCALFIRST_QUEUE_INVALID',
      'LOCALFIRST_RECEIPT_INVALID',
      'LOCALFIRST_RECOVERY_REQUIRED',
    ],
  'Esta execução já foi finalizada no aparelho e não pode receber novas alterações.': [
    'LOCALFIRST_NOT_EDITABLE',
  ],
  'A sincronização local está desativada. Os dados já gravados permanecem no aparelho.': [
    'LOCALFIRST_DISABLED',
  ],
  'Esta execução não possui preparação local válida. Conecte-se e prepare uma execução elegível antes do preenchimento.':
    [
      'LOCALFIRST_CONTEXT_UNSUPPORTED',
      'LOCALFIRST_GEO_UNSUPPORTED',
      'LOCALFIRST_NOT_PREPARED',
      'LOCALFIRST_PREFLIGHT_MISMATCH',
      'LOCALFIRST_PREPARATION_INVALID',
      'LOCALFIRST_QUESTION_INVALID',
      'LOCALFIRST_STRUCTURE_INVALID',
      'LOCALFIRST_STRUCTURE_UNSUPPORTED',
    ],
  'Há respostas obrigatórias pendentes. Complete o formulário neste aparelho antes de finalizar.': [
    'LOCALFIRST_NOT_STARTED',
    'LOCALFIRST_REQUIRED_MISSING',
  ],
  'Valide o usuário, Portal e autorização deste aparelho. Os dados locais já gravados permanecem preservados.':
    [
      'LOCALFIRST_CONTEXT_CHANGED',
      'LOCALFIRST_FINISH_DENIED',
      'LOCALFIRST_GRANT_BINDING_INVALID',
      'LOCALFIRST_IDENTITY_UNAVAILABLE',
    ],
  'Não foi possível verificar esta execução local agora. Os dados já gravados permanecem no aparelho para recuperação.':
    ['LOCALFIRST'],
  'O início offline está desativado. As respostas locais foram preservadas.': [
    'OFFLINE_PENDING_FORMS_SYNC_DISABLED',
    'START2_DISABLED',
  ],
  'Há conflito com o servidor. As respostas deste aparelho foram preservadas.': [
    'OFFLINE_REVISION_CONFLICT',
    'START2_CONFLICT',
  ],
  'A sincronização está suspensa. Conecte-se e valide o acesso; os dados locais foram preservados.': [
    'START2_SUSPENDED',
  ],
  'O servidor ainda não confirmou o andamento da execução. Conecte-se e tente novamente.': [
    'OFFLINE_EXECUTION_NOT_CONFIRMED',
  ],
  'O contrato legado cobre texto curto; este formulário ainda não possui contrato offline neste servidor e continua disponível com conexão.':
    [
      'OFFLINE_EXECUTION_UNSUPPORTED',
      'OFFLINE_MEDIA_UNSUPPORTED_QUESTION',
      'OFFLINE_PAYLOAD_UNSUPPORTED',
      'OFFLINE_PROTOCOL_UNSUPPORTED',
      'OFFLINE_QUESTION_UNSUPPORTED',
      'RECONCILIATION_FORM_UNSUPPORTED',
      'RECONCILIATION_RESPONSE_UNSUPPORTED',
      'START2_CONTEXT_UNSUPPORTED',
      'START2_FORM_UNSUPPORTED',
      'WORK_PACKAGE_CONTEXT_UNSUPPORTED',
    ],
  'Valide a autorização offline deste usuário e Portal com internet.': [
    'OFFLINE_AUTHORIZATION',
    'OFFLINE_GRANT',
    'OFFLINE_IDENTITY_REQUIRES_REVALIDATION',
    'OFFLINE_PERMISSION_DENIED',
    'OFFLINE_SERVER_AUTHORIZATION_UNAVAILABLE',
    'ONLINE_AUTHORIZATION_REVOKED',
    'RECONCILIATION_PERMISSION_DENIED',
    'SERVER_AUTHORIZATION_NOT_CONFIGURED',
    'START2_GRANT_BINDING_INVALID',
    'START2_PERMISSION_DENIED',
    'TARGETS_GRANT_DENIED',
    'TARGETS_PERMISSION_DENIED',
    'WORK_PACKAGE_GRANT_INVALID',
  ],
  'Desbloqueie o acesso local para verificar a cópia offline.': [
    'DEVICE_AUTHENTICATION',
    'OFFLINE_SCOPE_LOCKED',
  ],
  'Há perguntas sem preparação offline. Conecte-se e tente novamente.': [
    'OFFLINE_PREPARATION',
    'RECONCILIATION_PREPARATION',
    'START2_LEGACY_PREPARATION_DENIED',
    'START2_PREPARATION',
    'WORK_PACKAGE_PREPARATION',
  ],
  'O contexto mudou. Abra novamente no servidor e Portal corretos.': [
    'CONTEXT',
    'IDENTITY',
    'INVALID_PORTAL_CONTEXT',
    'OFFLINE_CONTEXT',
    'OFFLINE_CREATION_IDENTITY_UNAVAILABLE',
    'OFFLINE_IDENTITY_MISMATCH',
    'RECONCILIATION_IDENTITY_DENIED',
    'START2_CONTEXT_CHANGED',
    'START2_IDENTITY_DENIED',
    'WORK_PACKAGE_CONTEXT_CHANGED',
  ],
};

const UNKNOWN_REASON = 'Não foi possível confirmar a cópia local. Conecte-se e abra novamente o formulário.';

const REASON_BY_CODE = new Map(
  Object.entries(REASONS).flatMap(([reason, codes]) => codes.map((code) => [code, reason])),
);

function reasonOf(failure: unknown): string {
  for (const [code] of codeAndMessage(failure).matchAll(/[A-Z][A-Z\d]*(_[A-Z\d]+)+/g)) {
    for (let words = code.split('_'); words.length > 0; words = words.slice(0, -1)) {
      const reason = REASON_BY_CODE.get(words.join('_'));
      if (reason) return reason;
    }
  }
  return UNKNOWN_REASON;
}

export const isPassingFault = (failure: unknown): boolean => reasonOf(failure) === STORE_FAILED;

export const lacksImages = (failure: unknown): boolean => reasonOf(failure) === LACKS_IMAGES;

export const offlineUnavailableReason = (failure: unknown) =>
  ({ state: 'unavailable', reason: reasonOf(failure) }) satisfies OfflineAvailability;

/**
 * An open form can be filled all the same: it offers to open the vault as soon as something can't be stored, and a
 * picture that got lost says so in its place.
 */
export const leavesFormOpen = (failure: unknown): boolean =>
  /OFFLINE_SCOPE_LOCKED|DEVICE_AUTHENTICATION_(CANCELLED|BUSY)|ILLUSTRATIONS_NOT_READY/.test(
    codeAndMessage(failure),
  );
