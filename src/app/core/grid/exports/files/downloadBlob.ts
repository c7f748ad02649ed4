/**
 * Milliseconds until the object URL is revoked: some browsers and apps read the file only after the user has chosen a
 * folder.
 */
const OBJECT_URL_LIFETIME = 60_000;

export function downloadBlob(content: Blob, name: string): void {
  const url = URL.createObjectURL(content);
  const link = document.createElement('a');
  link.href = url;
  link.download = name;
  link.click();
  setTimeout(() => URL.revokeObjectURL(url), OBJECT_URL_LIFETIME);
}
