/** Error messages for answers and finishes that the server didn't accept. */
import { type NormalisedApiError, normaliseError } from '../../../client/errors';
import { FAILURES, getFailureMeaning, isFailureOfKind } from '../../../form/failureCodes';
import { EXECUTION_GONE } from '../../../offline/refusals';
import { isRecord } from '../../../text/data/records';

export class ExecutionOperationError extends Error {
  constructor(
    readonly stage: 'answer' | 'finish',
    readonly api: NormalisedApiError,
    readonly context: Readonly<Record<string, unknown>> = {},
  ) {
    super(api.message);
    this.name = 'ExecutionOperationError';
  }
}

/** Whether a retry may succeed. The server may have received the failed request, or still receive it. */
export function isTransientFailure(failure: unknown): boolean {
  if (isFailureOfKind(failure, 'passing')) return true;
  const { isNetworkError, status = 0 } =
    failure instanceof ExecutionOperationError ? failure.api : normaliseError(failure);
  return isNetworkError === true || status >= 500 || [408, 429].includes(status);
}

export function stageOperationMessage({ stage, api }: ExecutionOperationError): string {
  if (isAuthorizationFailure(api)) return authorizationFailureMessage(api);
  return stage === 'answer' ? answerNotSavedMessage(api) : executionNotFinishedMessage(api);
}

/** Error message if the execution was deleted or assigned to another user. */
export const EXECUTION_GONE_TEXT = FAILURES.EXECUTION_NOT_FOUND.refusal;

const answerNotSavedMessage = (api: NormalisedApiError) =>
  `Não foi possível salvar a resposta. ${answerErrorReason(api)}`.trim();

/** Returns an empty text if the server gives no reason. */
export function answerErrorReason(api: NormalisedApiError): string {
  if (api.code === EXECUTION_GONE) return EXECUTION_GONE_TEXT;
  if (isAuthorizationFailure(api)) return authorizationFailureMessage(api);
  return api.isNetworkError ? 'Verifique sua conexão e tente novamente.' : uploadErrorMessage(api);
}

function executionNotFinishedMessage(api: NormalisedApiError): string {
  const summary = 'Não foi possível finalizar a Execução.';
  if (api.isNetworkError) return `${summary} Verifique sua conexão e tente novamente.`;
  if (api.code === 'GEOLOCATION_REQUIRED') return api.message;
  if (!hasUsefulMessage(api)) return `${summary} Tente novamente.`;
  const photos = api.code === 'PHOTO_REQUIREMENTS_NOT_MET' ? missingEvidenceQuestionsSuffix(api.details) : '';
  return `${summary} ${api.message}${photos}`;
}

/** Whether the server's message helps the worker. Messages about errors of the server itself don't. */
const hasUsefulMessage = ({ status, message }: NormalisedApiError) =>
  status !== undefined && status < 500 && message !== '';

function uploadErrorMessage(api: NormalisedApiError): string {
  return getFailureMeaning(api.code).refusal ?? (hasUsefulMessage(api) ? api.message : '');
}

export function isAuthorizationFailure({ status }: NormalisedApiError): boolean {
  return status === 401 || status === 403;
}

export function authorizationFailureMessage({ status, message }: NormalisedApiError): string {
  if (message) return message;
  return status === 401
    ? 'Sua sessão não permite continuar esta operação.'
    : 'Você não possui autorização para continuar esta operação.';
}

/** Lists the questions that lack photos, from the details of the server's refusal. */
export function missingEvidenceQuestionsSuffix(details: unknown): string {
  const questions: unknown[] = isRecord(details) && Array.isArray(details.perguntas) ? details.perguntas : [];
  const titles = questions
    .map((question) => (isRecord(question) ? question.titulo : null))
    .filter((title): title is string => typeof title === 'string' && title.trim() !== '');
  return titles.length > 0 ? ` Revise as evidências obrigatórias de: ${titles.join(', ')}.` : '';
}
