import { expect, it } from 'vitest';
import { importForm } from './importFile';

it('sends what was checked, and nothing that the file holds since', async () => {
  const file = new File(['1 loja'], 'lojas.xlsx');
  await importForm(file, {});
  const sent = (await importForm(file, { modo: 'criar' })).get('arquivo');
  expect(sent).toMatchObject({ name: 'lojas.xlsx', size: file.size });

  // like Firefox, which reads the new content of a file that was saved again
  file.arrayBuffer = () => new Blob(['2 loja']).arrayBuffer();
  await expect(importForm(file, {})).rejects.toThrow('O arquivo foi alterado depois de selecionado.');
});
