import { createContext } from 'react';

/** What is going on with the photos, files and signatures of the form to which the questions belong. */
export interface MediaActivity {
  /**
   * Whether device and server have said what they keep. Until then a photo could be one too many, and a stroke could
   * take the place of somebody's signature.
   */
  reading: 'running' | 'done' | 'failed';
  isRemoving: boolean;
}

export const MediaActivityContext = createContext<MediaActivity>({
  reading: 'done',
  isRemoving: false,
});
