import { ApiClient } from './apiClient';

/** Status 404 counts as success: users try again if the response got lost, and the record is then already deleted. */
export const deleteRecord = (path: string) =>
  ApiClient.delete(path, { validateStatus: (status) => status < 300 || status === 404 });
