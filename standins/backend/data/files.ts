/** An uploaded file, with the content type that was detected from its bytes. */
export interface StoredFile {
  bytes: Buffer;
  tipo: string;
  /** Clients cache files by this time, so each file has another one. */
  updated_at: string;
}
