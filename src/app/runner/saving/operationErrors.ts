/** What people read when the server didn't take an answer, or the finish. */
import type { NormalisedApiError } from '../../../client/errors';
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

export function stageOperationMessage({ stage, api }: ExecutionOperationError): string {
  if (isAuthorizationFailure(api)) return authorizationFailureMessage(api);
  return stage === 'answer' ? answerMessage(api) : finishMessage(api);
}

function answerMessage(api: NormalisedApiError): string {
  const summary = 'Não foi possível salvar a resposta.';
  if (api.isNetworkError) return `${summary} Verifique sua conexão e tente novamente.`;
  return `${summary} ${uploadErrorMessage(api)}`.trim();
}

function finishMessage(api: NormalisedApiError): string {
  const summary = 'Não foi possível finalizar a Execução.';
  if (api.isNetworkError) return `${summary} Verifique sua conexão e tente novamente.`;
  if (api.code === 'GEOLOCATION_REQUIRED') return api.message;
  if (!isExplained(api)) return `${summary} Tente novamente.`;
  const photos = api.code === 'PHOTO_REQUIREMENTS_NOT_MET' ? missingEvidenceQuestionsSuffix(api.details) : '';
  return `${summary} ${api.message}${photos}`;
}

/** What the server says of its own faults helps nobody. */
const isExplained = ({ status, message }: NormalisedApiError) =>
  status !== undefined && status < 500 && message !== '';

export function uploadErrorMessage(api: NormalisedApiError): string {
  switch (api.code) {
    case 'INVALID_MEDIA_TYPE':
      return 'Use imagens JPEG, PNG ou WEBP.';
    case 'INVALID_IMAGE_CONTENT':
      return 'A imagem não pôde ser validada.';
    case 'FILE_TOO_LARGE':
      return api.message || 'O arquivo excede o limite permitido.';
    case 'FILE_REQUIRED':
      return 'Selecione uma imagem para enviar.';
    case 'MAX_PHOTOS_EXCEEDED':
      return 'O limite de evidências desta pergunta foi atingido.';
    default:
      return isExplained(api) ? api.message : '';
  }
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

/** Names the questions that lack photos, as the server lists them in the details of its refusal. */
export function missingEvidenceQuestionsSuffix(details: unknown): string {
  const questions: unknown[] = isRecord(details) && Array.isArray(details.perguntas) ? details.perguntas : [];
  const titles = questions
    .map((question) => (isRecord(question) ? question.titulo : null))
    .filter((title): title is string => typeof title === 'string' && title.trim() !== '');
  return titles.length > 0 ? ` Revise as evidências obrigatórias de: ${titles.join(', ')}.` : '';
}
