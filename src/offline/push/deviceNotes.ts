/** Small notes in the page's storage. Where that is full or forbidden, they last as long as the page. */
const unstored = new Map<string, string>();

export function readNote(key: string): string | null {
  try {
    return unstored.get(key) ?? localStorage.getItem(key);
  } catch {
    return null;
  }
}

export function keepNote(key: string, text: string): void {
  try {
    localStorage.setItem(key, text);
    unstored.delete(key);
  } catch {
    unstored.set(key, text);
  }
}
