import type { FastifyRequest } from 'fastify';

/** Changes the content of a response, if there is a change for its route. Errors and files stay as they are. */
export function transformResponse(
  { method, routeOptions }: FastifyRequest,
  payload: unknown,
  changeFor: (route: string) => ((told: never) => unknown) | undefined,
): unknown {
  const change = changeFor(`${method} ${routeOptions.url ?? '/'}`) as
    | ((told: unknown) => unknown)
    | undefined;
  if (!change || typeof payload !== 'string' || !payload.startsWith('{')) return payload;
  const body = JSON.parse(payload);
  if ('error' in body) return payload;
  return JSON.stringify('data' in body ? { ...body, data: change(body.data) } : change(body));
}
