/**
 * Writes the path of a request: apiPath`/usuarios/${id}/foto`. Ids often come from the address of the page,
 * which anybody can put into a link. Each value therefore stays one segment of the path, so that no link can
 * turn a call into another one made with the reader's rights.
 */
export function apiPath(texts: TemplateStringsArray, ...values: (string | number)[]): string {
  return texts.reduce((path, text, index) => path + encodeSegment(values[index - 1] ?? '') + text);
}

function encodeSegment(value: string | number): string {
  const segment = encodeURIComponent(value);
  // these three mean another path to the server, and no encoding hides them
  if (segment === '' || segment === '.' || segment === '..') throw new Error('Endereço inválido.');
  return segment;
}
