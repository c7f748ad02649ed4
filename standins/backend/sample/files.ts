import type { StoredFile } from '../data/files';
import type { SamplePictures } from './pictures';

/** Uploaded files of the sample data; each is used many times. */
export interface SampleFiles {
  photos: StoredFile[];
  signature: StoredFile;
  sheet: StoredFile;
  /** Shown beside a question. */
  illustration: StoredFile;
}

export function createSampleFiles(pictures: SamplePictures, updated_at: string): SampleFiles {
  const photo = (bytes: Buffer) => ({ bytes, tipo: 'image/jpeg', updated_at });
  return {
    photos: pictures.photos.map(photo),
    illustration: photo(pictures.illustration),
    signature: { bytes: pictures.signature, tipo: 'image/png', updated_at },
    sheet: { bytes: Buffer.from('Item;Quantidade\r\nA;12\r\nB;7\r\n'), tipo: 'text/csv', updated_at },
  };
}
