/** A refusal with the code that clients act on and a finished sentence that people read. */
export class Failure extends Error {
  constructor(
    readonly status: number,
    readonly code: string,
    message: string,
    readonly details?: unknown,
  ) {
    super(message);
  }
}

export const notFound = () => new Failure(404, 'NOT_FOUND', 'Registro não encontrado.');

export const forbidden = (message = 'Você não tem permissão para esta ação.') =>
  new Failure(403, 'FORBIDDEN', message);

export const conflict = (message: string, code = 'CONFLICT') => new Failure(409, code, message);

/** A refused value; with the name of a field the client marks that field. */
export function refusedValue(message: string, field?: string): Failure {
  return new Failure(
    422,
    'VALIDATION_ERROR',
    message,
    field === undefined ? undefined : { fieldErrors: { [field]: [message] } },
  );
}
