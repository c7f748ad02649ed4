import { createHash } from 'node:crypto';

/**
 * Random numbers that are the same at every start. Each subject has its own generator, so that an additional user or
 * target doesn't change the ids of other records.
 */
export class SampleRandom {
  private a: number;
  private b: number;
  private c: number;
  private counter: number;

  constructor(subject: string) {
    const digest = createHash('sha256').update(subject).digest();
    this.a = digest.readInt32LE(0);
    this.b = digest.readInt32LE(4);
    this.c = digest.readInt32LE(8);
    this.counter = digest.readInt32LE(12);
  }

  /** Returns a number from 0 up to, but not including, 1. */
  next(): number {
    return this.nextInteger() / 2 ** 32;
  }

  /** Returns a whole number; both limits are possible. */
  between(lowest: number, highest: number): number {
    return lowest + Math.floor(this.next() * (highest - lowest + 1));
  }

  chance(share: number): boolean {
    return this.next() < share;
  }

  pick<T>(list: readonly T[]): T {
    const item = list[Math.floor(this.next() * list.length)];
    if (item === undefined) throw new Error('There is nothing to pick from.');
    return item;
  }

  shuffled<T>(list: readonly T[]): T[] {
    return list
      .map((item) => ({ item, place: this.next() }))
      .sort((a, b) => a.place - b.place)
      .map(({ item }) => item);
  }

  /** A version 4 UUID. */
  id(): string {
    const hex = this.nextHex() + this.nextHex() + this.nextHex() + this.nextHex();
    const variant = '89ab'[this.nextInteger() % 4];
    return `${hex.slice(0, 8)}-${hex.slice(8, 12)}-4${hex.slice(13, 16)}-${variant}${hex.slice(17, 20)}-${hex.slice(20)}`;
  }

  private nextHex(): string {
    return this.nextInteger().toString(16).padStart(8, '0');
  }

  /** Returns 32 random bits, by the algorithm "sfc32". */
  private nextInteger(): number {
    const result = (this.a + this.b + this.counter) | 0;
    this.counter = (this.counter + 1) | 0;
    this.a = this.b ^ (this.b >>> 9);
    this.b = (this.c + (this.c << 3)) | 0;
    this.c = (((this.c << 21) | (this.c >>> 11)) + result) | 0;
    return result >>> 0;
  }
}
