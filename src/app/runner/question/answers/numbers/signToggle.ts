/** Switches the sign of a typed number, as the phone's decimal keyboard has no minus key. */
import { parseTypedNumber } from '../../../../../text/numbers';

/** `isAnswer` is false if there is nothing to save yet. */
export function toggleNumberSign(typed: string): { number: string; isAnswer: boolean } {
  const text = typed.trim();
  if (text === '') return { number: '-', isAnswer: false };
  if (parseTypedNumber(text) === 0) return { number: '0', isAnswer: false };
  return { number: text.startsWith('-') ? text.slice(1) : `-${text}`, isAnswer: true };
}
