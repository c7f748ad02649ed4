/**
 * The fonts that every PDF reader brings along know the letters of Western Europe only; any other character
 * would spoil the whole text around it.
 */
const UNKNOWN_TO_PDF_FONTS = /[^\n\x20-\x7E\xA0-\xFF€‚ƒ„…†‡ˆ‰Š‹ŒŽ‘’“”•–—˜™š›œžŸ]/gu;

export function printableText(text: string): string {
  return text.normalize('NFC').replace(UNKNOWN_TO_PDF_FONTS, (character) => {
    const plainLetter = character.normalize('NFD').charAt(0);
    return /[\x20-\x7E]/.test(plainLetter) ? plainLetter : '?';
  });
}
