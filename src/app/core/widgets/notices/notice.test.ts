import { CanceledError } from 'axios';
import { expect, test, vi } from 'vitest';
import {
  closeNotice,
  hideOutdatedNotice,
  type Notice,
  registerNoticeArea,
  showErrorNotice,
  showFailure,
  showSuccessNotice,
} from './notice';

function openTestArea() {
  const area = { text: undefined as string | undefined, close: () => {} };
  area.close = registerNoticeArea((notice: Notice | null) => {
    area.text = notice?.text;
  });
  return area;
}

test('over a page’s message a dialog’s buttons could not be pressed: the dialog shows what is said meanwhile', () => {
  const page = openTestArea();
  showSuccessNotice('Sessão encerrada.');
  const dialog = openTestArea();
  expect(page.text).toBeUndefined();

  showErrorNotice('Sem conexão.');
  expect([page.text, dialog.text]).toEqual([undefined, 'Sem conexão.']);
  vi.spyOn(performance, 'now').mockReturnValueOnce(performance.now() + 1000);
  dialog.close();
  expect(page.text).toBeUndefined();
  page.close();
});

test('a complaint about what was said yes to in a dialog outlives the dialog, which closes at once', () => {
  const page = openTestArea();
  const dialog = openTestArea();
  showErrorNotice('Só pode ser removida com conexão ativa.');
  dialog.close();
  expect(page.text).toBe('Só pode ser removida com conexão ativa.');
  page.close();
});

test('that a dialog has done its work is still told once it is closed, unless people have read it there', () => {
  const page = openTestArea();
  const dialog = openTestArea();
  showSuccessNotice('Foto removida.');
  dialog.close();
  expect(page.text).toBe('Foto removida.');

  const longOpen = openTestArea();
  showSuccessNotice('Usuário movido.');
  vi.spyOn(performance, 'now').mockReturnValueOnce(performance.now() + 5000);
  longOpen.close();
  expect(page.text).toBeUndefined();

  showSuccessNotice('Foto removida.');
  hideOutdatedNotice();
  expect(page.text).toBeUndefined();
  page.close();
});

test('what people have left, and failed later, is told also in the dialog that they open next', () => {
  const page = openTestArea();
  showFailure(new Error('Já existe.'), 'Editar Formato – Atacado');
  const dialog = openTestArea();
  expect([page.text, dialog.text]).toEqual([
    undefined,
    'Não foi possível concluir “Editar Formato – Atacado”. Já existe.',
  ]);
  dialog.close();
  expect(page.text).toContain('Já existe.');
  page.close();
});

test('what people have left, and failed later, is told beside whatever else there is to say until they have read it', () => {
  const page = openTestArea();
  showFailure(new Error('Já existe.'), 'Editar Formato');
  showSuccessNotice('Alvo salvo.');
  expect(page.text).toBe('Não foi possível concluir “Editar Formato”. Já existe. Alvo salvo.');
  hideOutdatedNotice();
  expect(page.text).toBe('Não foi possível concluir “Editar Formato”. Já existe.');
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 7000);
  showSuccessNotice('Alvo salvo.');
  expect(page.text).toBe('Alvo salvo.');
  vi.restoreAllMocks();

  showFailure(new Error('Nome longo demais.'), `Editar Formato – ${'a'.repeat(5000)}`);
  expect(page.text?.length).toBeLessThan(200);
  closeNotice();
  expect(page.text).toBeUndefined();
  page.close();
});

test('work that was cancelled has nobody to tell', () => {
  const page = openTestArea();
  showFailure(new CanceledError());
  expect(page.text).toBeUndefined();
  page.close();
});
