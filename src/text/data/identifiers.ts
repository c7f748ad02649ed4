import { OutboxError } from './codedErrors';
import { bytesToHex } from './digests';
import { isTextMatching } from './records';

const UUID = /^[\da-f]{8}-[\da-f]{4}-[1-8][\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/i;

export function isUuid(value: unknown): value is string {
  return isTextMatching(value, UUID);
}

/** Returns a version-4 UUID. Throws without a secure random source, as colliding ids would lose data. */
export function randomUuid(): string {
  const source = globalThis.crypto as Partial<Crypto> | undefined;
  if (source?.randomUUID) return source.randomUUID();
  if (!source?.getRandomValues) {
    throw new OutboxError('CSPRNG_UNAVAILABLE', 'Gerador seguro indisponível.', true);
  }
  const bytes = source.getRandomValues(new Uint8Array(16)).map((byte, index) => {
    if (index === 6) return (byte & 0x0f) | 0x40;
    if (index === 8) return (byte & 0x3f) | 0x80;
    return byte;
  });
  return bytesToHex(bytes).replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}

/** Returns the idempotency key of a queued answer. */
export const generateOutboxOperationId = randomUuid;
