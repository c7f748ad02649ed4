/**
 * Characters that the built-in fonts of PDF readers lack: these only have Western European letters, and any other
 * character would garble the whole text.
 */
const UNPRINTABLE = /[^\n\x20-\x7E\xA0-\xFF€‚ƒ„…†‡ˆ‰Š‹ŒŽ‘’“”•–—˜™š›œžŸ]/gu;

function replaceUnprintableCharacter(character: string): string {
  if (/\s/.test(character)) return ' ';
  const isInvisible = /[\p{C}\p{M}]/u.test(character);
  const plainLetter = character.normalize('NFD').charAt(0);
  return isInvisible ? '' : /[\x20-\x7E]/.test(plainLetter) ? plainLetter : '?';
}

export function toPdfPrintableText(text: string): string {
  return text.normalize('NFC').replaceAll('\r\n', '\n').replace(UNPRINTABLE, replaceUnprintableCharacter);
}
