/**
 * Meanings of the error codes that occur when work on the phone is stored or sent: their kinds, and the sentences that
 * users read.
 *
 * A new code needs a row in `FAILURES`, unless it comes with its own sentence or starts with a code that has a fitting
 * row: `LOCALFIRST_SOMETHING_NEW` is shown as `LOCALFIRST`.
 *
 * `src/offline/workPackage/receivedItems.ts` decides how a code affects the rest of the daily download.
 * `src/offline/localFirst/records/errorCodes.ts` lists the prefixes that codes in reports may have.
 */
import { errorCodeAndMessage } from '../text/data/codedErrors';

export const CORRECTION_NEEDS_CONNECTION = 'A correção desta execução precisa de conexão neste aparelho.';

type FailureKind =
  /** The phone's vault is closed. */
  | 'vaultClosed'
  /** The user didn't pass the screen lock, or its dialog was already open. */
  | 'lockRefused'
  /** The vault can't be opened without a new offline grant. */
  | 'grantMissing'
  /** As `grantMissing`, but the phone had a valid grant before. */
  | 'grantRanOut'
  /** Another user, Portal, session or set of permissions has become active meanwhile. */
  | 'contextChanged'
  | 'withoutRight'
  | 'withoutConnection'
  /** Storing on the phone failed for a transient reason; a retry may succeed. */
  | 'passing'
  /** The phone lost images of a form that isn't begun yet. They can be downloaded again. */
  | 'imagesMissing'
  /** The phone can't read records or files of this execution. Other executions may be fine. */
  | 'damaged'
  /** The execution ended on the server, so the phone never sends anything of it again. */
  | 'ended'
  /** The daily download no longer includes the execution, or includes it changed. */
  | 'takenBack';

interface FailureMeaning {
  kind?: FailureKind;
  /** Why the phone's copy can't be filled, stored or sent; shown in the form and in the send queue. */
  form?: string;
  /** Why the phone can't show or store the worker's lists; shown instead of them. */
  list?: string;
  /** Why an execution can't be opened offline; shown on its row in the worker's lists. */
  row?: string;
  /** Status of an entry in the send queue. It must say at once that nothing was lost. */
  queue?: string;
  /** What happened to the execution on the server; shown above the phone's copy. */
  copy?: string;
  /** Why an answer or photo was refused; replaces the server's own sentence. */
  refusal?: string;
}

const VAULT_CLOSED = {
  form: 'Desbloqueie o acesso local para verificar a cópia offline.',
  list: 'Desbloqueio cancelado. Desbloqueie o aparelho para consultar os dados salvos localmente em Minhas Pendências.',
};
const NO_SCREEN_LOCK =
  'Este aparelho precisa de bloqueio de tela ou biometria ativa para proteger e abrir os dados locais.';
const KEY_LOST =
  'A chave de proteção dos dados locais está indisponível. Os arquivos foram preservados. Não limpe os dados nem reinstale o aplicativo; solicite suporte para avaliar a recuperação.';
const STORE_FAILED =
  'O armazenamento deste aparelho falhou. O que já foi gravado permanece preservado; se o aviso continuar, abra novamente o formulário.';

const GRANT_NEEDED = 'Valide a autorização offline deste usuário e Portal com internet.';
const GRANT_REFUSED =
  'A autorização offline para este usuário e Portal foi recusada ou revogada pelo servidor.';
const NOT_ENROLLED =
  'Este usuário e Portal ainda não possuem autorização offline ativa neste aparelho. Conecte-se para validar.';
const ACCESS_DOUBTFUL =
  'Valide o usuário, Portal e autorização deste aparelho. Os dados locais já gravados permanecem preservados.';
const OTHER_CONTEXT = 'O contexto mudou. Abra novamente no servidor e Portal corretos.';

const IMAGES_MISSING = {
  form: 'As imagens necessárias ainda não estão disponíveis neste aparelho. Conecte-se para concluir a preparação; suas respostas permanecem preservadas.',
  row: 'As imagens desta execução ainda não estão disponíveis neste aparelho. Conecte-se e atualize para continuar.',
};
const NOT_PREPARED =
  'Esta execução não possui preparação local válida. Conecte-se e prepare uma execução elegível antes do preenchimento.';
const QUESTIONS_UNPREPARED = 'Há perguntas sem preparação offline. Conecte-se e tente novamente.';
const PREPARATION_REPLACED =
  'A preparação foi substituída no servidor. Seu trabalho foi preservado neste aparelho e precisa de análise antes de qualquer envio.';
const UNSUPPORTED =
  'O contrato legado cobre texto curto; este formulário ainda não possui contrato offline neste servidor e continua disponível com conexão.';
const FORM_NEEDS_CONNECTION =
  'Este formulário possui recursos que exigem conexão para preenchimento neste aparelho.';
const START_DISABLED = 'O início offline está desativado. As respostas locais foram preservadas.';
const ANSWERS_MISSING =
  'Há respostas obrigatórias pendentes. Complete o formulário neste aparelho antes de finalizar.';

const ANSWERS_CONFLICT = 'Há conflito com o servidor. As respostas deste aparelho foram preservadas.';
const EXECUTION_CONFLICT =
  'Há conflito com o servidor. A execução finalizada e suas respostas permanecem guardadas neste aparelho para análise.';
const SENDING_FAILED =
  'Falha recuperável na sincronização. O pacote local permanece guardado neste aparelho; valide o acesso e tente novamente.';
const SENDING_DENIED =
  'O envio exige validação de acesso ou da preparação. O trabalho local permanece preservado, sem substituir dados do servidor.';

/** Meaning of each error code; a plain text is its sentence for `form`. */
export const FAILURES = {
  // vault, screen lock and storage of the phone
  OFFLINE_SCOPE_LOCKED: { kind: 'vaultClosed', ...VAULT_CLOSED },
  DEVICE_AUTHENTICATION: VAULT_CLOSED.form,
  DEVICE_AUTHENTICATION_BUSY: { kind: 'lockRefused', list: VAULT_CLOSED.list },
  DEVICE_AUTHENTICATION_CANCELLED: { kind: 'lockRefused', list: VAULT_CLOSED.list },
  DEVICE_AUTHENTICATION_REQUIRED: { form: NO_SCREEN_LOCK, list: NO_SCREEN_LOCK },
  DEVICE_AUTHENTICATION_UNAVAILABLE: { form: NO_SCREEN_LOCK, list: NO_SCREEN_LOCK },
  CONTEXT_KEY: { list: KEY_LOST },
  DATABASE_UNAVAILABLE_DATA_PRESERVED: { list: KEY_LOST },
  METADATA_KEY_UNAVAILABLE_DATA_PRESERVED: { list: KEY_LOST },
  NATIVE_OFFLINE_FAILURE: { kind: 'passing', form: STORE_FAILED },
  NATIVE_OFFLINE_FAILURE_DATA_PRESERVED: { list: KEY_LOST },
  OFFLINE_TRANSACTION_BUSY: { kind: 'passing', form: STORE_FAILED },
  OFFLINE_TRANSACTION_CLOSED: { kind: 'passing', form: STORE_FAILED },
  NETWORK_UNAVAILABLE: { kind: 'withoutConnection' },

  // users, Portals and offline grants
  OFFLINE_AUTHORIZATION: GRANT_NEEDED,
  OFFLINE_AUTHORIZATION_DENIED: { list: GRANT_REFUSED },
  OFFLINE_AUTHORIZATION_EXPIRED: {
    kind: 'grantRanOut',
    list: 'A autorização offline de 7 dias expirou. Conecte-se à internet para revalidar seu acesso.',
  },
  OFFLINE_AUTHORIZATION_REVOKED: { list: GRANT_REFUSED },
  OFFLINE_AUTHORIZATION_UNAVAILABLE: { kind: 'grantMissing', list: NOT_ENROLLED },
  OFFLINE_GRANT: GRANT_NEEDED,
  OFFLINE_IDENTITY_REQUIRES_REVALIDATION: {
    form: GRANT_NEEDED,
    list: 'Conecte-se à internet e autentique-se novamente para revalidar o acesso local deste usuário e Portal.',
  },
  OFFLINE_NOT_AUTHORIZED: { kind: 'grantMissing' },
  OFFLINE_PERMISSION_DENIED: {
    kind: 'withoutRight',
    form: GRANT_NEEDED,
    list: 'As permissões autorizadas para uso offline não permitem consultar esta fila.',
  },
  OFFLINE_SCOPE_NOT_ENROLLED: { kind: 'grantMissing', list: NOT_ENROLLED },
  OFFLINE_SERVER_AUTHORIZATION_UNAVAILABLE: {
    form: GRANT_NEEDED,
    list: 'Autorização offline indisponível no servidor selecionado. A consulta online segue normal, mas a cópia local não pôde ser habilitada.',
  },
  ONLINE_AUTHORIZATION_REVOKED: { form: GRANT_NEEDED, list: GRANT_REFUSED },
  SERVER_AUTHORIZATION_NOT_CONFIGURED: {
    form: GRANT_NEEDED,
    list: 'A consulta offline não está habilitada para o ambiente selecionado.',
  },
  TIME_UNTRUSTED: {
    kind: 'grantRanOut',
    list: 'O relógio seguro ou reinício do aparelho exige revalidação online antes da consulta offline.',
  },
  TARGETS_GRANT_DENIED: GRANT_NEEDED,
  TARGETS_PERMISSION_DENIED: GRANT_NEEDED,
  CONTEXT: OTHER_CONTEXT,
  IDENTITY: OTHER_CONTEXT,
  IDENTITY_MISMATCH_REQUIRES_ONLINE_LOGIN: { kind: 'grantMissing', list: NOT_ENROLLED },
  IDENTITY_REQUIRES_ONLINE_LOGIN: { kind: 'grantMissing', list: NOT_ENROLLED },
  INVALID_PORTAL_CONTEXT: OTHER_CONTEXT,
  OFFLINE_CONTEXT: OTHER_CONTEXT,
  OFFLINE_CONTEXT_CHANGED: { kind: 'contextChanged' },
  OFFLINE_CREATION_IDENTITY_UNAVAILABLE: OTHER_CONTEXT,
  OFFLINE_IDENTITY_MISMATCH: OTHER_CONTEXT,

  // executions that are filled on this phone and sent as a whole
  LOCALFIRST:
    'Não foi possível verificar esta execução local agora. Os dados já gravados permanecem no aparelho para recuperação.',
  LOCALFIRST_ACCESS_CHANGED: EXECUTION_CONFLICT,
  LOCALFIRST_ANSWER_INVALID: { kind: 'damaged' },
  LOCALFIRST_AUTOMATION_UNSUPPORTED: { row: FORM_NEEDS_CONNECTION },
  LOCALFIRST_CONTEXT_CHANGED: ACCESS_DOUBTFUL,
  LOCALFIRST_CONTEXT_UNSUPPORTED: NOT_PREPARED,
  LOCALFIRST_DISABLED: 'A sincronização local está desativada. Os dados já gravados permanecem no aparelho.',
  LOCALFIRST_EXECUTION_AWAITING_REVIEW: {
    kind: 'ended',
    form: EXECUTION_CONFLICT,
    queue: 'Já enviada para revisão · dados preservados',
    copy: 'Execução já enviada para revisão, sem as respostas deste aparelho.',
  },
  LOCALFIRST_EXECUTION_CANCELLED: {
    kind: 'ended',
    form: 'Esta execução foi cancelada no servidor. As respostas e fotografias locais permanecem preservadas neste aparelho para consulta ou descarte na Fila de envio.',
    queue: 'Cancelada no servidor · dados preservados',
    copy: 'Execução cancelada no servidor.',
  },
  LOCALFIRST_EXECUTION_FINALIZED: {
    kind: 'ended',
    form: EXECUTION_CONFLICT,
    queue: 'Já finalizada no servidor · dados preservados',
    copy: 'Execução já finalizada no servidor, sem as respostas deste aparelho.',
  },
  LOCALFIRST_EXECUTION_REJECTED: {
    kind: 'ended',
    form: EXECUTION_CONFLICT,
    queue: 'Reprovada no servidor · dados preservados',
    copy: 'Execução reprovada no servidor.',
  },
  LOCALFIRST_EXECUTION_REMOVED: {
    kind: 'ended',
    form: 'A execução foi excluída no servidor. O pacote e as respostas permanecem neste aparelho; é necessária análise para recuperação.',
    queue: 'Excluída no servidor · dados preservados',
    copy: 'Execução excluída no servidor.',
  },
  LOCALFIRST_FAILED: SENDING_FAILED,
  LOCALFIRST_FINISH_DENIED: ACCESS_DOUBTFUL,
  LOCALFIRST_GEO_OR_BUDGET_UNSUPPORTED: {
    row: 'As exigências de localização ou o tamanho deste formulário exigem conexão para preenchimento.',
  },
  LOCALFIRST_GEO_UNSUPPORTED: NOT_PREPARED,
  LOCALFIRST_GRANT_BINDING_INVALID: ACCESS_DOUBTFUL,
  LOCALFIRST_HEAD_INVALID: { kind: 'damaged' },
  LOCALFIRST_IDENTITY_UNAVAILABLE: ACCESS_DOUBTFUL,
  LOCALFIRST_MEDIA_ALREADY_SYNCED:
    'Esta mídia já foi enviada para sincronização e não pode ser removida localmente.',
  LOCALFIRST_MEDIA_INDEX_INVALID: { kind: 'damaged' },
  LOCALFIRST_MEDIA_PENDING_CUSTODY:
    'Há fotografias aguardando confirmação de custódia local. Conclua ou remova as fotos pendentes antes de finalizar.',
  LOCALFIRST_MEDIA_PENDING_INVALID: { kind: 'damaged' },
  LOCALFIRST_NOT_EDITABLE: 'Esta execução já foi finalizada no aparelho e não pode receber novas alterações.',
  LOCALFIRST_NOT_PREPARED: NOT_PREPARED,
  LOCALFIRST_NOT_SENDABLE: SENDING_FAILED,
  LOCALFIRST_NOT_STARTED: ANSWERS_MISSING,
  LOCALFIRST_PACKAGE_INVALID: { kind: 'damaged', form: SENDING_FAILED },
  LOCALFIRST_PACKAGE_LIMIT: SENDING_FAILED,
  LOCALFIRST_PREFLIGHT_MISMATCH: NOT_PREPARED,
  LOCALFIRST_PREPARATION_CONTEXT_REQUIRED: PREPARATION_REPLACED,
  LOCALFIRST_PREPARATION_INVALID: { kind: 'damaged', form: NOT_PREPARED },
  LOCALFIRST_PREPARATION_INVALIDATED: PREPARATION_REPLACED,
  LOCALFIRST_QUESTION_INVALID: NOT_PREPARED,
  LOCALFIRST_QUEUE_INVALID: SENDING_FAILED,
  LOCALFIRST_RECEIPT_INVALID: SENDING_FAILED,
  LOCALFIRST_RECOVERY_REQUIRED: SENDING_FAILED,
  LOCALFIRST_REQUIRED_MISSING: ANSWERS_MISSING,
  LOCALFIRST_REVISION_CONFLICT: EXECUTION_CONFLICT,
  LOCALFIRST_STRUCTURE_INVALID: NOT_PREPARED,
  LOCALFIRST_STRUCTURE_UNSUPPORTED: { form: NOT_PREPARED, row: FORM_NEEDS_CONNECTION },
  DBFIRST:
    'O processamento ainda não foi confirmado. O pacote permanece no aparelho para nova tentativa segura.',
  DBFIRST_BINDING: SENDING_DENIED,
  DBFIRST_DISABLED:
    'O processamento automático está desativado. O pacote e as respostas permanecem no aparelho.',
  DBFIRST_DRAFT_CHECKPOINT_INVALID: { kind: 'damaged' },
  DBFIRST_EXECUTION_STATE: SENDING_DENIED,
  DBFIRST_POLICY_LOCKED: SENDING_DENIED,
  DBFIRST_PREPARATION: SENDING_DENIED,
  DBFIRST_REQUEST_INVALID: { kind: 'damaged' },
  DBFIRST_REQUIRED: SENDING_DENIED,
  DBFIRST_SCOPE: SENDING_DENIED,
  DBFIRST_SNAPSHOT: SENDING_DENIED,

  // the daily download, and the images in its forms
  WORK_PACKAGE_ASSIGNMENT_REMOVED: {
    kind: 'takenBack',
    queue: 'Atribuição removida · dados preservados',
    copy: 'A atribuição desta execução foi removida no servidor.',
  },
  WORK_PACKAGE_CONTEXT_CHANGED: OTHER_CONTEXT,
  WORK_PACKAGE_CONTEXT_UNSUPPORTED: UNSUPPORTED,
  WORK_PACKAGE_GRANT_INVALID: GRANT_NEEDED,
  WORK_PACKAGE_LOCAL_CONFLICT: { kind: 'takenBack' },
  WORK_PACKAGE_PREPARATION: QUESTIONS_UNPREPARED,
  WORK_PACKAGE_SNAPSHOT_UNAVAILABLE: {
    row: 'Esta execução ainda não está disponível offline. Conecte-se e atualize para continuar.',
  },
  WORK_PACKAGE_STATUS_CHANGED: {
    kind: 'takenBack',
    queue: 'Alterada no servidor · dados preservados',
    copy: 'O status desta execução foi alterado no servidor.',
  },
  ILLUSTRATION: { kind: 'imagesMissing', ...IMAGES_MISSING },
  ILLUSTRATIONS: { kind: 'imagesMissing', ...IMAGES_MISSING },
  MEDIA: { row: IMAGES_MISSING.row },
  MEDIA_CORRUPT: { kind: 'damaged' },
  MEDIA_DECRYPT_FAILED: { kind: 'damaged' },
  MEDIA_INTEGRITY_MISMATCH: { kind: 'damaged' },
  MEDIA_NOT_FOUND: { kind: 'damaged' },

  // executions that were created on this phone
  OFFLINE_CREATION_CANCELLED: { queue: 'Cancelada no servidor · dados preservados' },
  OFFLINE_CREATION_GONE: { queue: 'Indisponível no servidor · dados preservados' },
  OFFLINE_CREATION_SENT_IN_PART: { queue: 'Enviada em parte · dados preservados' },

  // answers and photos that are sent one by one
  EXECUTION_NOT_FOUND: {
    refusal: 'Esta execução não está mais com você: foi excluída ou passou para outra pessoa.',
  },
  FILE_REQUIRED: { refusal: 'Selecione uma imagem para enviar.' },
  INVALID_IMAGE_CONTENT: { refusal: 'A imagem não pôde ser validada.' },
  INVALID_MEDIA_TYPE: { refusal: 'Use imagens JPEG, PNG ou WEBP.' },
  MAX_PHOTOS_EXCEEDED: { refusal: 'O limite de evidências desta pergunta foi atingido.' },
  OFFLINE_EXECUTION_NOT_CONFIRMED:
    'O servidor ainda não confirmou o andamento da execução. Conecte-se e tente novamente.',
  OFFLINE_EXECUTION_UNSUPPORTED: UNSUPPORTED,
  OFFLINE_MEDIA_UNSUPPORTED_QUESTION: UNSUPPORTED,
  OFFLINE_PAYLOAD_UNSUPPORTED: UNSUPPORTED,
  OFFLINE_PENDING_FORMS_SYNC_DISABLED: START_DISABLED,
  OFFLINE_PREPARATION: QUESTIONS_UNPREPARED,
  OFFLINE_PROTOCOL_UNSUPPORTED: UNSUPPORTED,
  OFFLINE_QUESTION_UNSUPPORTED: { form: UNSUPPORTED, row: FORM_NEEDS_CONNECTION },
  OFFLINE_REVISION_CONFLICT: ANSWERS_CONFLICT,
  RECONCILIATION_FORM_UNSUPPORTED: UNSUPPORTED,
  RECONCILIATION_IDENTITY_DENIED: OTHER_CONTEXT,
  RECONCILIATION_PERMISSION_DENIED: GRANT_NEEDED,
  RECONCILIATION_PREPARATION: QUESTIONS_UNPREPARED,
  RECONCILIATION_RESPONSE_UNSUPPORTED: UNSUPPORTED,
  START2_CONFLICT: ANSWERS_CONFLICT,
  START2_CONTEXT_CHANGED: OTHER_CONTEXT,
  START2_CONTEXT_UNSUPPORTED: UNSUPPORTED,
  START2_DISABLED: START_DISABLED,
  START2_FORM_UNSUPPORTED: UNSUPPORTED,
  START2_GRANT_BINDING_INVALID: GRANT_NEEDED,
  START2_IDENTITY_DENIED: OTHER_CONTEXT,
  START2_LEGACY_PREPARATION_DENIED: QUESTIONS_UNPREPARED,
  START2_PERMISSION_DENIED: GRANT_NEEDED,
  START2_PREPARATION: QUESTIONS_UNPREPARED,
  START2_SUSPENDED:
    'A sincronização está suspensa. Conecte-se e valide o acesso; os dados locais foram preservados.',
} satisfies Record<string, string | FailureMeaning>;

export type FailureCode = keyof typeof FAILURES;
export type FailureCodeOfKind<Kind extends FailureKind> = {
  [Code in FailureCode]: (typeof FAILURES)[Code] extends { kind: Kind } ? Code : never;
}[FailureCode];

const MEANINGS: Partial<Record<string, string | FailureMeaning>> = FAILURES;

/** Matches the exact code, not a prefix, for decisions such as whether the worker may discard data. */
export function getFailureMeaning(code: string | null | undefined): FailureMeaning {
  const row = MEANINGS[code ?? ''] ?? {};
  return typeof row === 'string' ? { form: row } : row;
}

/**
 * Looks up `column` in `FAILURES` for each code in the error, or for the code's longest known prefix. Also searches the
 * message, where the Android shell puts codes.
 */
function findFailureMeaningsByPrefix<Column extends keyof FailureMeaning>(failure: unknown, column: Column) {
  const codes = errorCodeAndMessage(failure).match(/[A-Z][A-Z\d]*(_[A-Z\d]+)+/g) ?? [];
  return codes.flatMap((code) => {
    let prefix = code;
    while (prefix && !getFailureMeaning(prefix)[column]) prefix = prefix.replace(/_?[^_]*$/, '');
    return getFailureMeaning(prefix)[column] ?? [];
  });
}

export const failureMessageFor = (failure: unknown, place: 'form' | 'list' | 'row'): string | undefined =>
  findFailureMeaningsByPrefix(failure, place)[0];

export const isFailureOfKind = (failure: unknown, ...kinds: FailureKind[]): boolean =>
  findFailureMeaningsByPrefix(failure, 'kind').some((kind) => kinds.includes(kind));

/** Whether opening the vault solves the error, as all waiting data is saved then. */
export const isVaultLockedError = (failure: unknown): boolean =>
  isFailureOfKind(failure, 'vaultClosed', 'lockRefused');

/** Whether the user must validate access online, as a retry doesn't solve errors with these words. */
export const mustValidateAccessOnline = (failure: unknown): boolean =>
  /AUTHORIZATION|REVALIDATION|CONTEXT_CHANGED|KEY_UNAVAILABLE|GRANT_/.test(errorCodeAndMessage(failure));
