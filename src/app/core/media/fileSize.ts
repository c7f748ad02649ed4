const KB = 1024;
const MB = KB * KB;

/** Returns text such as "1.5 MB", or an empty string if the size is unknown. */
export function formatFileSize(bytes: number | null | undefined): string {
  if (bytes == null || !(bytes >= 0)) return '';
  if (bytes < KB) return `${bytes} B`;
  return bytes < MB ? `${(bytes / KB).toFixed(0)} KB` : `${(bytes / MB).toFixed(1)} MB`;
}
