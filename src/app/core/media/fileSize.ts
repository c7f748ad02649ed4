const KB = 1024;
const MB = KB * KB;

/** "1.5 MB"; empty for what is no size. */
export function formatFileSize(bytes: number | null | undefined): string {
  if (bytes == null || !(bytes >= 0)) return '';
  if (bytes < KB) return `${bytes} B`;
  return bytes < MB ? `${(bytes / KB).toFixed(0)} KB` : `${(bytes / MB).toFixed(1)} MB`;
}
