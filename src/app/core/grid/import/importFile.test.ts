/*
 * Checks that `buildImportFormData` remembers a file's content from its first successful reading,
 * and refuses the file if a later reading differs or fails.
 */
import { expect, it, vi } from 'vitest';
import { errorText } from '../../../../client/errors';
import { buildImportFormData } from './importFile';

it('refuses to upload a file that was changed after its validation', async () => {
  const file = new File(['1 loja'], 'lojas.xlsx');
  // Stands for the validation: it stores the content that later calls compare with.
  await buildImportFormData(file, {});
  const sent = (await buildImportFormData(file, { modo: 'criar' })).get('arquivo');
  expect(sent).toMatchObject({ name: 'lojas.xlsx', size: file.size });

  // like Firefox, which reads the new content of a file that was saved again
  file.arrayBuffer = () => new Blob(['2 loja']).arrayBuffer();
  // Both contents are 6 bytes long, so only the comparison byte by byte can notice the change.
  await expect(buildImportFormData(file, {})).rejects.toThrow(
    'O arquivo foi alterado depois de selecionado.',
  );
});

it('says that a file was changed only if it could be read before', async () => {
  const file = new File(['1 loja'], 'lojas.xlsx');
  const read = vi.spyOn(file, 'arrayBuffer');
  const refuse = () => read.mockRejectedValueOnce(new DOMException('', 'NotReadableError'));
  // Nothing is stored for the file yet, so the original failure gets through.
  refuse();
  expect(await buildImportFormData(file, {}).catch(errorText)).toContain('Não foi possível ler o arquivo.');
  await buildImportFormData(file, {});
  refuse();
  expect(await buildImportFormData(file, {}).catch(errorText)).toContain('O arquivo foi alterado');
});
