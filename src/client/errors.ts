/**
 * Turns any error into the Portuguese sentence that users read. Sentences for the error codes of the phone's storage
 * are in `src/form/failureCodes.ts`.
 */
import { isAxiosError } from 'axios';
import { errorCodeOf } from '../text/data/codedErrors';
import { isRecord } from '../text/data/records';
import { type Infer, list, parse, record, required, transform } from '../text/data/schema';

interface ApiErrorEnvelope {
  error?: { code?: string; message?: string; details?: unknown };
  message?: string;
}

const permissionCode = transform(required.text, (sent) => sent.trim());
const dependencyIssue = record({ permission: permissionCode, missing: list(permissionCode) });
export type DependencyIssue = Infer<typeof dependencyIssue>;

export interface NormalisedApiError {
  status?: number;
  code?: string;
  message: string;
  details?: unknown;
  isNetworkError?: boolean;
  /** Permissions that an access profile lacks, although its other permissions need them. */
  dependencyIssues?: DependencyIssue[];
}

declare module 'axios' {
  interface AxiosError<T, D, P> {
    /** Set by `ApiClient` for requests of signed-in users that change data on the server. */
    isSave?: boolean;
  }
}

/** Whether the error comes from the HTTP client. Includes timeouts, cancellations and errors without a response. */
export const isHttpClientError = isAxiosError<ApiErrorEnvelope | null | undefined>;

export const isTimeoutError = (failure: unknown) =>
  ['ECONNABORTED', 'ETIMEDOUT'].includes(errorCodeOf(failure));

/** The server passes on some English messages of its validation library. */
function translateValidationMessage(text: string): string {
  if (text === 'Invalid email') return 'Informe um e-mail válido.';
  if (/string must contain at least 1 character/i.test(text)) return 'Campo obrigatório.';
  if (/string must contain at least 2 character/i.test(text)) return 'Informe pelo menos 2 caracteres.';
  return text;
}

/** Returns the first message about a field, or else about the form: both say more than the general message. */
function firstValidationMessage(details: unknown): string | undefined {
  if (!isRecord(details)) return undefined;
  const { fieldErrors, formErrors } = details;
  const messages = [isRecord(fieldErrors) ? Object.values(fieldErrors) : [], formErrors].flat(2);
  return messages.find((message): message is string => typeof message === 'string' && message !== '');
}

/** Checks the type, as a response may come from a proxy or a Wi-Fi login page. */
export const nonEmptyText = (message: unknown): string | undefined =>
  typeof message === 'string' && message.trim() !== '' ? message : undefined;

export const UNKNOWN_ERROR_TEXT = 'Não foi possível concluir a operação.';

/** For refusals by proxies, whose responses contain no sentence for users. */
const SENTENCES_BY_STATUS: Record<number, string> = {
  413: 'O servidor não aceita um envio deste tamanho.',
  429: 'Muitas tentativas. Aguarde alguns minutos e tente novamente.',
};

/** Errors of the browser, for example for a bug or a full storage. Their English messages aren't shown to users. */
const BROWSER_ERRORS = [TypeError, RangeError, SyntaxError, URIError, DOMException];

/** Names of the errors that browsers throw for a chosen file that was moved or exists only in the cloud. */
const UNREADABLE_FILE_ERRORS = ['NotReadableError', 'NotFoundError'];

export const UNREADABLE_FILE_TEXT =
  'Não foi possível ler o arquivo. Se ele estiver na nuvem, baixe-o e escolha-o de novo.';

export function errorText(failure: unknown): string {
  if (isHttpClientError(failure)) {
    if (!failure.response) {
      return failure.isSave && isTimeoutError(failure)
        ? 'O servidor ainda não respondeu. O que foi enviado ainda pode chegar: confira antes de tentar novamente.'
        : 'Não foi possível comunicar com o servidor. Verifique sua conexão e tente novamente.';
    }
    // ignores `failure.message`, which the HTTP client writes in English
    const { status, data } = failure.response;
    const explained = firstValidationMessage(data?.error?.details) ?? nonEmptyText(data?.error?.message);
    return translateValidationMessage(explained ?? SENTENCES_BY_STATUS[status] ?? UNKNOWN_ERROR_TEXT);
  }
  if (failure instanceof DOMException && UNREADABLE_FILE_ERRORS.includes(failure.name)) {
    return UNREADABLE_FILE_TEXT;
  }
  if (BROWSER_ERRORS.some((kind) => failure instanceof kind)) return UNKNOWN_ERROR_TEXT;
  if (failure instanceof Error && failure.message) return translateValidationMessage(failure.message);
  return UNKNOWN_ERROR_TEXT;
}

/** The server's error messages about single fields, by field name. */
export function fieldErrorsOf(failure: unknown): Record<string, string> {
  const details = isHttpClientError(failure) ? failure.response?.data?.error?.details : undefined;
  if (!isRecord(details) || !isRecord(details.fieldErrors)) return {};
  const errors: Record<string, string> = {};
  for (const [field, messages] of Object.entries(details.fieldErrors)) {
    const message = firstValidationMessage({ fieldErrors: { [field]: messages } });
    if (message) errors[field] = translateValidationMessage(message);
  }
  return errors;
}

function parsePermissionDependencyIssues(details: unknown): DependencyIssue[] {
  const issues = parse(list(dependencyIssue), details) ?? [];
  return issues.filter(({ missing }) => missing.length > 0);
}

export function normaliseError(failure: unknown): NormalisedApiError {
  const message = errorText(failure);
  if (!isHttpClientError(failure)) return { message, isNetworkError: false };
  if (!failure.response) return { message, isNetworkError: true };

  const { status, data } = failure.response;
  if (!data?.error) return { status, message };
  const { details } = data.error;
  // some gateways send the status number as `code`, which `errorCodeOf` ignores
  const code = errorCodeOf(data.error) || undefined;
  const issues = code === 'INVALID_PERMISSION_DEPENDENCIES' ? parsePermissionDependencyIssues(details) : [];
  return { status, code, message, details, ...(issues.length > 0 && { dependencyIssues: issues }) };
}
