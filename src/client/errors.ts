/**
 * Turns whatever went wrong into the one Portuguese sentence that people read. Those for the codes of work on the phone
 * stand in `src/form/failureCodes.ts`.
 */
import { isAxiosError } from 'axios';
import { codeOf } from '../text/data/codedErrors';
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
  /** Which codes a permission profile still lacks for others that it holds. */
  dependencyIssues?: DependencyIssue[];
}

declare module 'axios' {
  interface AxiosError<T, D, P> {
    /** Set by the client: somebody who is signed in wanted to change something, not only to read it. */
    isSave?: boolean;
  }
}

/** With or without a response; time-outs and cancellations included. */
export const isHttpClientError = isAxiosError<ApiErrorEnvelope | null | undefined>;

/** No response has come for as long as anybody would wait. */
export const isTimeUp = (failure: unknown) => ['ECONNABORTED', 'ETIMEDOUT'].includes(codeOf(failure));

/** The server passes a few messages of its validation library on as they are. */
function translateValidation(text: string): string {
  if (text === 'Invalid email') return 'Informe um e-mail válido.';
  if (/string must contain at least 1 character/i.test(text)) return 'Campo obrigatório.';
  if (/string must contain at least 2 character/i.test(text)) return 'Informe pelo menos 2 caracteres.';
  return text;
}

/** What is wrong with a single field helps more than the sentence about the whole. */
function firstDetail(details: unknown): string | undefined {
  if (!isRecord(details)) return undefined;
  const { fieldErrors, formErrors } = details;
  const messages = [isRecord(fieldErrors) ? Object.values(fieldErrors) : [], formErrors].flat(2);
  return messages.find((message): message is string => typeof message === 'string' && message !== '');
}

/** Anything may respond in the server's place, and only text can be read. */
export const sentenceIn = (message: unknown): string | undefined =>
  typeof message === 'string' && message.trim() !== '' ? message : undefined;

export const UNEXPLAINED = 'Não foi possível concluir a operação.';

/** What proxies refuse in the server's name comes without a sentence for people. */
const SENTENCES_BY_STATUS: Record<number, string> = {
  413: 'O servidor não aceita um envio deste tamanho.',
  429: 'Muitas tentativas. Aguarde alguns minutos e tente novamente.',
};

/** What the browser itself says, of a slip of the program or a full storage, is English. */
const BROWSER_ERRORS = [TypeError, RangeError, SyntaxError, URIError, DOMException];

/** Names of the errors with which browsers refuse to read a chosen file that was moved, or is only in a cloud. */
const UNREADABLE_FILE_ERRORS = ['NotReadableError', 'NotFoundError'];

export function errorText(failure: unknown): string {
  if (isHttpClientError(failure)) {
    if (!failure.response) {
      return failure.isSave && isTimeUp(failure)
        ? 'O servidor ainda não respondeu. O que foi enviado ainda pode chegar: confira antes de tentar novamente.'
        : 'Não foi possível comunicar com o servidor. Verifique sua conexão e tente novamente.';
    }
    // the HTTP client has a sentence for every failure, too, but in English
    const { status, data } = failure.response;
    const explained = firstDetail(data?.error?.details) ?? sentenceIn(data?.error?.message);
    return translateValidation(explained ?? SENTENCES_BY_STATUS[status] ?? UNEXPLAINED);
  }
  if (failure instanceof DOMException && UNREADABLE_FILE_ERRORS.includes(failure.name)) {
    return 'Não foi possível ler o arquivo. Se ele estiver na nuvem, baixe-o e escolha-o de novo.';
  }
  if (BROWSER_ERRORS.some((kind) => failure instanceof kind)) return UNEXPLAINED;
  if (failure instanceof Error && failure.message) return translateValidation(failure.message);
  return UNEXPLAINED;
}

/** What the server has to say of single fields, by their names. */
export function fieldErrorsOf(failure: unknown): Record<string, string> {
  const details = isHttpClientError(failure) ? failure.response?.data?.error?.details : undefined;
  if (!isRecord(details) || !isRecord(details.fieldErrors)) return {};
  const errors: Record<string, string> = {};
  for (const [field, messages] of Object.entries(details.fieldErrors)) {
    const message = firstDetail({ fieldErrors: { [field]: messages } });
    if (message) errors[field] = translateValidation(message);
  }
  return errors;
}

function readDependencyIssues(details: unknown): DependencyIssue[] {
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
  // some gateways say the status once more in its place
  const code = codeOf(data.error) || undefined;
  const issues = code === 'INVALID_PERMISSION_DEPENDENCIES' ? readDependencyIssues(details) : [];
  return { status, code, message, details, ...(issues.length > 0 && { dependencyIssues: issues }) };
}
