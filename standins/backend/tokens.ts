import { createHash, createHmac, randomBytes, timingSafeEqual } from 'node:crypto';

/**
 * Signs the access and refresh tokens of sessions. They contain all that is needed to check them, so none is stored.
 * The key is new at each start.
 */
export class TokenSigner {
  private readonly key = randomBytes(32);

  sign(purpose: 'access' | 'refresh', sessionId: string, ...numbers: number[]): string {
    const content = [purpose, sessionId, ...numbers].join('.');
    return `${content}.${this.computeSignature(content).toString('base64url')}`;
  }

  /** Returns the signed session id and numbers, or null if the signature or purpose is wrong. */
  read(purpose: 'access' | 'refresh', token: unknown): { sessionId: string; numbers: number[] } | null {
    if (typeof token !== 'string' || !token.startsWith(`${purpose}.`)) return null;
    const end = token.lastIndexOf('.');
    const content = token.slice(0, end);
    const seal = Buffer.from(token.slice(end + 1), 'base64url');
    const expected = this.computeSignature(content);
    if (seal.length !== expected.length || !timingSafeEqual(seal, expected)) return null;
    const [, sessionId = '', ...numbers] = content.split('.');
    return { sessionId, numbers: numbers.map(Number) };
  }

  private computeSignature(content: string): Buffer {
    return createHmac('sha256', this.key).update(content).digest();
  }
}

export const randomToken = () => randomBytes(32).toString('base64url');

export const hashToken = (token: string) => createHash('sha256').update(token).digest('hex');
