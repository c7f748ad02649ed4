/** The identifiers that records carry, and the random ones that this device gives out. */
import { OutboxError } from './codedErrors';
import { bytesToHex } from './digests';
import { isTextLike } from './records';

const UUID = /^[\da-f]{8}-[\da-f]{4}-[1-8][\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/i;

export function isUuid(value: unknown): value is string {
  return isTextLike(value, UUID);
}

/** A version-4 UUID. Without a secure random source there is none: an id that may collide loses work. */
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

/** Names a queued answer; by it the server recognises one that is sent again. */
export const generateOutboxOperationId = randomUuid;
