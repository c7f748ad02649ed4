const SPREADSHEET_TYPE = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

/** File types for the file chooser. */
export const ACCEPTED_SPREADSHEETS = `.xlsx,${SPREADSHEET_TYPE}`;

export function isSpreadsheet({ name, type }: { name: string; type: string }): boolean {
  return name.toLowerCase().endsWith('.xlsx') || type === SPREADSHEET_TYPE;
}

export async function buildImportFormData(
  file: File | null,
  fields: Record<string, string>,
): Promise<FormData> {
  const form = new FormData();
  if (file)
    form.append('arquivo', new Blob([await readFileIfUnchanged(file)], { type: file.type }), file.name);
  for (const [name, value] of Object.entries(fields)) form.append(name, value);
  return form;
}

/** Content of each file when it was validated. */
const checkedContents = new WeakMap<File, Uint8Array<ArrayBuffer>>();

/**
 * Reads the file, and throws if it was changed since its validation. Otherwise Firefox would upload the new content,
 * and in Chrome the upload would fail as if the connection was lost.
 */
async function readFileIfUnchanged(file: File) {
  const content = new Uint8Array(
    await file.arrayBuffer().catch((failure) => {
      if (checkedContents.has(file)) throwFileChangedError();
      throw failure;
    }),
  );
  const checked = checkedContents.get(file) ?? content;
  checkedContents.set(file, checked);
  const isSame = content.length === checked.length && content.every((byte, at) => byte === checked[at]);
  return isSame ? content : throwFileChangedError();
}

function throwFileChangedError(): never {
  throw new Error('O arquivo foi alterado depois de selecionado. Selecione-o novamente.');
}

/** Returns e.g. "812 B", "1.5 KB" or "12.0 MB". */
export function formatImportFileSize(bytes: number, digitsOfMegabytes = 1): string {
  if (bytes < 1024) return `${bytes} B`;
  return bytes < 1024 ** 2
    ? `${(bytes / 1024).toFixed(1)} KB`
    : `${(bytes / 1024 ** 2).toFixed(digitsOfMegabytes)} MB`;
}

/** Moves rows with mistakes to the top, where users find them in a long sheet. */
export function sortMistakesFirst<Row>(rows: Row[], isMistake: (row: Row) => boolean): Row[] {
  return rows.toSorted((a, b) => Number(isMistake(b)) - Number(isMistake(a)));
}

/** Whether an imported cell says that its field is to be cleared. */
export const isClearFieldMarker = (value: string | null): boolean =>
  value?.trim().toUpperCase() === '[LIMPAR]';
