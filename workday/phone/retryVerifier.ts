import type { DbFirstRequest } from '../../src/form/records/uploadRecords';

/** Checks that an execution only repeats the same request, byte for byte, until the server's receipt has arrived. */
export class RetryVerifier {
  private readonly open = new Map<string, { operation: string; bytes: string }>();
  /** How many requests were sent again. */
  retryCount = 0;

  sent(request: DbFirstRequest): void {
    const bytes = JSON.stringify(request);
    const { operation_id, original_package } = request;
    const { generation } = original_package;
    const before = this.open.get(generation);
    if (before && before.bytes !== bytes) {
      const isSame = before.operation === operation_id;
      throw new Error(
        isSame
          ? `${operation_id} went out again with other content.`
          : `${operation_id} took the place of ${before.operation}, which had no receipt.`,
      );
    }
    if (before) this.retryCount += 1;
    this.open.set(generation, { operation: operation_id, bytes });
  }

  confirmed({ original_package }: DbFirstRequest): void {
    this.open.delete(original_package.generation);
  }
}
