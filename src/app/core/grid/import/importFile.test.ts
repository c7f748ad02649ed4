import { expect, it } from 'vitest';
import { buildImportFormData } from './importFile';

it('refuses to upload a file that was changed after its validation', async () => {
  const file = new File(['1 loja'], 'lojas.xlsx');
  await buildImportFormData(file, {});
  const sent = (await buildImportFormData(file, { modo: 'criar' })).get('arquivo');
  expect(sent).toMatchObject({ name: 'lojas.xlsx', size: file.size });

  // like Firefox, which reads the new content of a file that was saved again
  file.arrayBuffer = () => new Blob(['2 loja']).arrayBuffer();
  await expect(buildImportFormData(file, {})).rejects.toThrow(
    'O arquivo foi alterado depois de selecionado.',
  );
});
