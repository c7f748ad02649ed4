/**
 * Milliseconds until the object URL is revoked: some browsers and apps read the file only after the user has chosen a
 * folder.
 */
const TIME_TO_TAKE_IT = 60_000;

/** Saves a file as a browser download. */
export function saveFile(content: Blob, name: string): void {
  const url = URL.createObjectURL(content);
  const link = document.createElement('a');
  link.href = url;
  link.download = name;
  link.click();
  setTimeout(() => URL.revokeObjectURL(url), TIME_TO_TAKE_IT);
}
