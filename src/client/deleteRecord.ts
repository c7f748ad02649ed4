import { ApiClient } from './apiClient';

/** A record that is gone already is what people wanted: they ask again when the first response got lost. */
export const deleteRecord = (path: string) =>
  ApiClient.delete(path, { validateStatus: (status) => status < 300 || status === 404 });
