/**
 * Failures that the program tells apart by their code. Where no sentence is written for people, the message is
 * the code itself, so that it survives whoever hands on the message alone.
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
  /** Whether trying again is useless. */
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

/** Of any failure, also one of a library or of the Android shell; empty without a code. */
export function codeOf(failure: unknown): string {
  return isRecord(failure) && typeof failure.code === 'string' ? failure.code : '';
}

/**
 * Where to look for a code that the Android shell gave: it comes as `code` and at the beginning of the message,
 * and whoever passed the failure on may have kept only one of them.
 */
export function codeAndMessage(failure: unknown): string {
  if (!isRecord(failure)) return String(failure);
  const { code = '', message = '' } = failure;
  return `${code} ${message}`;
}
