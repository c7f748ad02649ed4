/** Values that `localStorage` couldn't store, as it is full or blocked. They are kept until the page is closed. */
const unstored = new Map<string, string>();

export function readLocalValue(key: string): string | null {
  try {
    return unstored.get(key) ?? localStorage.getItem(key);
  } catch {
    return null;
  }
}

export function writeLocalValue(key: string, text: string): void {
  try {
    localStorage.setItem(key, text);
    unstored.delete(key);
  } catch {
    unstored.set(key, text);
  }
}
