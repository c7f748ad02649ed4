/*
 * Opens and closes areas around messages to check which area shows them. A newly opened area takes
 * over from the one behind it, and closing it hands a recent message back. The clock is mocked
 * where a message's age decides. Each test closes its areas, as all tests share the same module.
 */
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

/**
 * Registers an area that records the text it last received. `area` exists before the registration,
 * so the callback can fill it even while `registerNoticeArea` is still running.
 */
function openTestArea() {
  const area = { text: undefined as string | undefined, close: () => {} };
  area.close = registerNoticeArea((notice: Notice | null) => {
    area.text = notice?.text;
  });
  return area;
}

test('shows messages in the open dialog, not on the page behind it', () => {
  const page = openTestArea();
  showSuccessNotice('Sessão encerrada.');
  const dialog = openTestArea();
  expect(page.text).toBeUndefined();

  showErrorNotice('Sem conexão.');
  expect([page.text, dialog.text]).toEqual([undefined, 'Sem conexão.']);
  // Only the next reading of the clock is a second ahead, so nothing may read it before `close`.
  // At that age, the error no longer moves to the page.
  vi.spyOn(performance, 'now').mockReturnValueOnce(performance.now() + 1000);
  dialog.close();
  expect(page.text).toBeUndefined();
  page.close();
});

test('if a dialog closes right after an error, shows the error on the page behind it', () => {
  const page = openTestArea();
  const dialog = openTestArea();
  showErrorNotice('Só pode ser removida com conexão ativa.');
  dialog.close();
  expect(page.text).toBe('Só pode ser removida com conexão ativa.');
  page.close();
});

test('if a dialog closes right after a success message, shows it on the page behind the dialog', () => {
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
  // Removes the success message although no time has passed; an error stays after the same call,
  // as a later test shows.
  hideOutdatedNotice();
  expect(page.text).toBeUndefined();
  page.close();
});

test('moves an unread error message from the page into a dialog that is opened', () => {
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

test('shows an unread error message together with the next message', () => {
  const page = openTestArea();
  showFailure(new Error('Já existe.'), 'Editar Formato');
  showSuccessNotice('Alvo salvo.');
  expect(page.text).toBe('Não foi possível concluir “Editar Formato”. Já existe. Alvo salvo.');
  hideOutdatedNotice();
  expect(page.text).toBe('Não foi possível concluir “Editar Formato”. Já existe.');
  // Unlike `mockReturnValueOnce`, this holds the clock 7 seconds ahead until `restoreAllMocks`.
  // The error is then too old to be joined to the next message.
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 7000);
  showSuccessNotice('Alvo salvo.');
  expect(page.text).toBe('Alvo salvo.');
  vi.restoreAllMocks();

  // The action's name alone has 5017 characters, so the message only passes if it is shortened.
  showFailure(new Error('Nome longo demais.'), `Editar Formato – ${'a'.repeat(5000)}`);
  expect(page.text?.length).toBeLessThan(200);
  closeNotice();
  expect(page.text).toBeUndefined();
  page.close();
});

test('shows no error if a request was cancelled', () => {
  const page = openTestArea();
  showFailure(new CanceledError());
  expect(page.text).toBeUndefined();
  page.close();
});
