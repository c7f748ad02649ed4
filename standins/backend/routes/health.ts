import type { Api } from '../http/api';

export function healthRoutes(api: Api): void {
  api.open('GET /health', () => ({ status: 'ok', service: 'tovalin-backend' }));
}
