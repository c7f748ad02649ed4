/**
 * The fonts that every PDF reader brings along know the letters of Western Europe only; any other character
 * would spoil the whole text around it.
 */
const UNKNOWN_TO_PDF_FONTS = /[^\n\x20-\x7E\xA0-\xFF€‚ƒ„…†‡ˆ‰Š‹ŒŽ‘’“”•–—˜™š›œžŸ]/gu;

function standIn(character: string): string {
  if (/\s/.test(character)) return ' ';
  const isInvisible = /[\p{C}\p{M}]/u.test(character);
  const plainLetter = character.normalize('NFD').charAt(0);
  return isInvisible ? '' : /[\x20-\x7E]/.test(plainLetter) ? plainLetter : '?';
}

export function printableText(text: string): string {
  return text.normalize('NFC').replaceAll('\r\n', '\n').replace(UNKNOWN_TO_PDF_FONTS, standIn);
}
