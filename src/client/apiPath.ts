/**
 * Builds the path of a request: apiPath`/usuarios/${id}/foto`. Ids often come from the page's address, which anybody
 * can put into a link. Each value is encoded as one segment of the path, so that no link can turn the request into
 * another one.
 */
export function apiPath(texts: TemplateStringsArray, ...values: (string | number)[]): string {
  return texts.reduce((path, text, index) => path + encodePathSegment(values[index - 1] ?? '') + text);
}

function encodePathSegment(value: string | number): string {
  const segment = encodeURIComponent(value);
  // these segments change the path even when they are encoded
  if (segment === '' || segment === '.' || segment === '..') throw new Error('Endereço inválido.');
  return segment;
}
