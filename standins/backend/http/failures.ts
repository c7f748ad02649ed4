/** An error response. Clients react to its `code`; its `message` is a complete sentence for the user. */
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

export const unreadableRequest = () => new Failure(400, 'INVALID_REQUEST', 'A requisição não pôde ser lida.');

export const notFound = () => new Failure(404, 'NOT_FOUND', 'Registro não encontrado.');

export const forbidden = (message = 'Você não tem permissão para esta ação.') =>
  new Failure(403, 'FORBIDDEN', message);

export const conflict = (message: string, code = 'CONFLICT') => new Failure(409, code, message);

/** Error for an invalid value. The client marks the `field`, if one is given. */
export function refusedValue(message: string, field?: string): Failure {
  return new Failure(
    422,
    'VALIDATION_ERROR',
    message,
    field === undefined ? undefined : { fieldErrors: { [field]: [message] } },
  );
}
