/**
 * Where to look for the code of a failure: the shell gives it as `code` and begins the message with it, and
 * whoever passes a failure on may keep only one of them.
 */
export function failureText(failure: unknown): string {
  if (typeof failure !== 'object' || failure === null) return String(failure);
  const { code = '', message = '' } = failure as { code?: unknown; message?: unknown };
  return `${code} ${message}`;
}
