import { createContext } from 'react';

/** Whether the photos, files and signatures of the open form are being loaded or removed. */
export interface MediaLoadingState {
  /**
   * Whether the stored files are loaded. Before that, a new photo could exceed the maximum, and a new signature could
   * replace a stored one.
   */
  reading: 'running' | 'done' | 'failed';
  isRemoving: boolean;
}

export const MediaLoadingContext = createContext<MediaLoadingState>({
  reading: 'done',
  isRemoving: false,
});
