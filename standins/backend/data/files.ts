/** Bytes that were uploaded, under the kind that they were found to be. */
export interface StoredFile {
  bytes: Buffer;
  tipo: string;
  /** Clients cache a file by this instant, so no two files ever share one. */
  updated_at: string;
}
