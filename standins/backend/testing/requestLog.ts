import { matchesPattern, type RequestLine, type RequestPattern } from './requestPattern';

/** A logged request, without its query and body, which may contain passwords or tokens. */
export interface LoggedRequest extends RequestLine {
  at: number;
  /** The user's e-mail, or null until the access token was checked. */
  user: string | null;
  /** Null while the request is being handled. */
  status: number | null;
}

/** All requests in order of arrival. Tests read from it what was sent, how often and by whom. */
export class RequestLog {
  readonly entries: LoggedRequest[] = [];

  matching(pattern: RequestPattern): LoggedRequest[] {
    return this.entries.filter((entry) => matchesPattern(pattern, entry));
  }

  clear(): void {
    this.entries.length = 0;
  }
}
