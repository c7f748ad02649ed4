/**
 * Failures that the program tells apart by their code. Where no sentence is written for people, the message is
 * the code itself, so that it survives whoever hands on the message alone.
 */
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
