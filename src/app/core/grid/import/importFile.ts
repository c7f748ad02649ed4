const SPREADSHEET_TYPE = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

/** What the file chooser offers. */
export const ACCEPTED_SPREADSHEETS = `.xlsx,${SPREADSHEET_TYPE}`;

export function isSpreadsheet({ name, type }: { name: string; type: string }): boolean {
  return name.toLowerCase().endsWith('.xlsx') || type === SPREADSHEET_TYPE;
}

export async function importForm(file: File | null, fields: Record<string, string>): Promise<FormData> {
  const form = new FormData();
  if (file) form.append('arquivo', new Blob([await contentOf(file)], { type: file.type }), file.name);
  for (const [name, value] of Object.entries(fields)) form.append(name, value);
  return form;
}

/** What each file held when it was checked. */
const contents = new WeakMap<File, Uint8Array<ArrayBuffer>>();

/**
 * A file may have been saved again since it was checked. Chrome refuses to read it then, while Firefox reads what nobody
 * has checked. A request that has to read the file by itself breaks off as without a line.
 */
async function contentOf(file: File) {
  const content = new Uint8Array(await file.arrayBuffer().catch(failChanged));
  const checked = contents.get(file) ?? content;
  contents.set(file, checked);
  const isSame = content.length === checked.length && content.every((byte, at) => byte === checked[at]);
  return isSame ? content : failChanged();
}

function failChanged(): never {
  throw new Error('O arquivo foi alterado depois de selecionado. Selecione-o novamente.');
}

/** "812 B", "1.5 KB", "12.0 MB". */
export function fileSizeText(bytes: number, digitsOfMegabytes = 1): string {
  if (bytes < 1024) return `${bytes} B`;
  return bytes < 1024 ** 2
    ? `${(bytes / 1024).toFixed(1)} KB`
    : `${(bytes / 1024 ** 2).toFixed(digitsOfMegabytes)} MB`;
}

/** Whoever has to correct a long sheet finds its mistakes at once. */
export function mistakesFirst<Row>(rows: Row[], isMistake: (row: Row) => boolean): Row[] {
  return rows.toSorted((a, b) => Number(isMistake(b)) - Number(isMistake(a)));
}

/** Imported cells say with it that a field is to be emptied. */
export const isClearMarker = (value: string | null): boolean => value?.trim().toUpperCase() === '[LIMPAR]';
