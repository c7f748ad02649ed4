/** The forms of the identifiers that records carry, and the random ones that this device gives out. */
import { OutboxError } from './codedErrors';

const UUID = /^[\da-f]{8}-[\da-f]{4}-[1-8][\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/i;
const SHA256_HEX = /^[\da-f]{64}$/;

export function isUuid(value: unknown): value is string {
  return typeof value === 'string' && UUID.test(value);
}

/** Lower case only: digests are compared as text. */
export function isSha256Hex(value: unknown): value is string {
  return typeof value === 'string' && SHA256_HEX.test(value);
}

export function bytesToHex(bytes: Uint8Array): string {
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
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
