/*
 * Answers a health check with a fixed reply, without reading any data.
 */
import type { Api } from '../http/api';

export function addHealthRoutes(api: Api): void {
  api.open('GET /health', () => ({ status: 'ok', service: 'tovalin-backend' }));
}
