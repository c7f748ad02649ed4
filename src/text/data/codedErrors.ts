/**
 * Errors that the program distinguishes by a code. If there is no sentence for users, the message is the code, so that
 * the code survives where only the message is passed on.
 */
import { isRecord } from './records';

export class CodedError extends Error {
  readonly code: string;

  constructor(code: string, message = code) {
    super(message);
    this.name = 'CodedError';
    this.code = code;
  }
}

export class OutboxError extends CodedError {
  /** Whether a retry is useless. */
  readonly fatal: boolean;

  constructor(code: string, message: string, fatal = false) {
    super(code, message);
    this.name = 'OutboxError';
    this.fatal = fatal;
  }
}

export function throwCoded(code: string): never {
  throw new CodedError(code);
}

/** Accepts any error, also of libraries and the Android shell; returns an empty text without a code. */
export function errorCodeOf(failure: unknown): string {
  return isRecord(failure) && typeof failure.code === 'string' ? failure.code : '';
}

/**
 * Returns the text to search for a code of the Android shell. The shell sends it both as `code` and in the message, but
 * only one of them may have been passed on.
 */
export function errorCodeAndMessage(failure: unknown): string {
  if (!isRecord(failure)) return String(failure);
  const { code = '', message = '' } = failure;
  return `${code} ${message}`;
}
