import { matchesPattern, type RequestLine, type RequestPattern } from './requestPattern';

/** A request as the log keeps it, without query and body: both may hold a password or a token. */
export interface LoggedRequest extends RequestLine {
  at: number;
  /** The person's e-mail, once the access token has told it. */
  user: string | null;
  /** None while the request is being worked on. */
  status: number | null;
}

/** Every request in the order of arrival, for tests that ask what was sent, how often and by whom. */
export class RequestLog {
  readonly entries: LoggedRequest[] = [];

  matching(pattern: RequestPattern): LoggedRequest[] {
    return this.entries.filter((entry) => matchesPattern(pattern, entry));
  }

  clear(): void {
    this.entries.length = 0;
  }
}
