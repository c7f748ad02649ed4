/**
 * The phone's unreliable connection, which may break before a request leaves or after the server has handled it.
 * Requests succeed and fail as with the program's own client.
 */
import { AxiosError, type AxiosResponse } from 'axios';
import type { SessionRecord } from '../../src/client/records/account';
import type { DbFirstRequest } from '../../src/form/records/uploadRecords';
import { CodedError } from '../../src/text/data/codedErrors';
import type { RequestPattern } from '../../standins/backend/testing/requestPattern';
import type { TestServer } from '../../standins/backend/testing/testServer';
import type { RetryVerifier } from './retryVerifier';

interface Credentials {
  session: SessionRecord | null;
  grant?: string;
}

export class UnreliableConnection {
  isConnected = true;

  constructor(
    private readonly server: TestServer,
    /** Called before and after each request; may disconnect the phone or kill the app. */
    private readonly onCall: (name: string) => Promise<void>,
    private readonly retryVerifier: RetryVerifier,
  ) {}

  async request(
    request: RequestPattern,
    { session, grant }: Credentials,
    body?: unknown,
    headers: object = {},
  ): Promise<AxiosResponse> {
    if (!this.isConnected) throw new CodedError('NETWORK_UNAVAILABLE');
    const upload = request.endsWith('/db-first') ? (body as DbFirstRequest) : null;
    if (upload) this.retryVerifier.sent(upload);
    await this.interruptAt(`before ${request}`);
    const { status, data, code } = await this.server.call(request, {
      as: session ?? undefined,
      body,
      headers: {
        ...headers,
        ...(grant && { 'x-tovalin-offline-grant': grant, 'x-tovalin-mobile-server': 'tovalin-test' }),
      },
    });
    await this.interruptAt(`after ${request}`);
    if (upload && status < 300) this.retryVerifier.confirmed(upload);
    const content = status < 300 ? { data } : { error: { code } };
    const response = { status, headers: {}, data: content } as AxiosResponse;
    if (status < 300) return response;
    throw new AxiosError(`${status} ${code}`, undefined, undefined, null, response);
  }

  private async interruptAt(stage: string): Promise<void> {
    await this.onCall(stage);
    if (!this.isConnected) throw new AxiosError('Network Error', AxiosError.ERR_NETWORK);
  }
}
