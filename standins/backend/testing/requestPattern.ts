/** A method and a path, such as `PUT /auth/me`. `*` matches any method, or any one segment of the path. */
export type RequestPattern = `${'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE' | '*'} /${string}`;

export interface RequestLine {
  method: string;
  path: string;
}

export function matchesPattern(pattern: RequestPattern, request: RequestLine): boolean {
  const [method, path = ''] = pattern.split(' ');
  if (method !== '*' && method !== request.method) return false;
  const expected = path.split('/');
  const segments = request.path.split('/');
  return (
    expected.length === segments.length &&
    expected.every((segment, index) => segment === '*' || segment === segments[index])
  );
}
