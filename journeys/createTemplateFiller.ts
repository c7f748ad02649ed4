import { readFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import readSheets from 'read-excel-file/node';
import writeSheet from 'write-excel-file/node';

/** Values of a spreadsheet row by column heading. */
export type SheetRow = Record<string, string>;

/** Downloads the template from the open import dialog. Returns a function that writes rows into it. */
export async function createTemplateFiller(page: Page): Promise<(rows: SheetRow[]) => Promise<Buffer>> {
  const saving = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Baixar modelo' }).click();
  const [template] = await readSheets(await readFile(await (await saving).path()));
  const headings = template?.data[0]?.map(String) ?? [];
  return (rows) =>
    writeSheet([headings, ...rows.map((row) => headings.map((heading) => row[heading] ?? null))]).toBuffer();
}
