/*
 * Browser tests that shrink the page to the height a phone's keyboard leaves free, then check that
 * the focused field, its error message and a notice are still completely visible. There is no real
 * keyboard: changing the viewport's height takes its place. Each test therefore focuses a field
 * first and shrinks the page afterwards, so that the page itself has to bring the field back into
 * view. Both rely on one polling check that neither scrolls nor clicks.
 */
import type { Locator } from '@playwright/test';
import { expect, signIn, test } from './harness';
import { allowGeolocation, findPlannedAudit, findQuestionCard } from './storeAudit';

/**
 * Both sizes have the same width, so switching between them changes only the height, as opening a
 * keyboard does.
 */
const SMALL_SCREEN = { width: 360, height: 640 };
/** The part of the small screen that stays visible above the keyboard. */
const ABOVE_KEYBOARD = { width: 360, height: 300 };

/** Expects the whole element in view, with nothing over it, once the layout has settled. */
async function expectInFullView(element: Locator) {
  // Probes six points: three across, at two heights. An element from x 16 to 344 and y 100 to 156
  // is probed at x 19, 180 and 341, and at y 103 and 153. Outside the viewport elementFromPoint
  // returns null, and contains(null) is false, so an element that is scrolled away counts as
  // covered.
  const isUncovered = () =>
    element.evaluate((shown) => {
      const { left, right, top, bottom } = shown.getBoundingClientRect();
      // 3 pixels further in, as the corners are rounded
      return [left + 3, (left + right) / 2, right - 3].every((x) =>
        [top + 3, bottom - 3].every((y) => shown.contains(document.elementFromPoint(x, y))),
      );
    });
  // Scrolling and layout may still be under way after a resize, so the probe is repeated until it
  // succeeds or times out.
  await expect.poll(isUncovered).toBe(true);
  // The probes start 3 pixels inside the edges, so this also rules out an edge that is cut off by
  // a pixel or two.
  await expect(element).toBeInViewport({ ratio: 1 });
}

test('the focused field and its error message stay visible above the phone’s keyboard', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  // Takes the form control around the input, so that whatever it holds besides the input must be
  // visible as well.
  const field = (label: string) =>
    page.locator('.MuiFormControl-root').filter({ has: page.getByLabel(label, { exact: true }) });

  await phone.open('/login');
  await page.getByLabel('Senha', { exact: true }).click();
  await page.setViewportSize(ABOVE_KEYBOARD);
  await expectInFullView(field('Senha'));
  await page.getByLabel('E-mail', { exact: true }).fill('joao@sabia.example');
  await page.getByLabel('Senha', { exact: true }).fill('esquecida');
  await page.keyboard.press('Enter');
  // the message takes space above the field
  await expect(page.getByText('E-mail ou senha inválidos.')).toBeInViewport({ ratio: 1 });
  // Checked again because the message above pushes the field down, possibly out of the 300 pixels
  // that are left.
  await expectInFullView(field('Senha'));
  // the message is scrolled into view, too, when the button further down is pressed
  await phone.setFlightMode(true);
  await page.getByRole('button', { name: 'Entrar' }).click();
  await expect(page.getByText('Não foi possível conectar ao servidor')).toBeInViewport({ ratio: 1 });
  await phone.setFlightMode(false);
  await page.setViewportSize(SMALL_SCREEN);

  await signIn(page, backend, 'joao@sabia.example');
  await phone.open('/meu-perfil/seguranca');
  await page.getByLabel('Confirmar nova senha').click();
  await page.setViewportSize(ABOVE_KEYBOARD);
  await expectInFullView(field('Confirmar nova senha'));
  // The password fields are still empty, so Enter moves the focus to “Senha atual”, which must
  // then be scrolled into view in turn.
  await page.keyboard.press('Enter');
  await expect(page.getByLabel('Senha atual')).toBeFocused();
  await expectInFullView(field('Senha atual'));
});

test('with the keyboard open, the message about an unsaved answer does not cover the focused field', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  await page.setViewportSize(SMALL_SCREEN);
  await allowGeolocation(page.context());
  await phone.open('/login');
  await signIn(page, backend, 'joao@sabia.example');
  await phone.waitUntilIdle();
  await phone.open(`/execucoes/${findPlannedAudit(backend, 'joao@sabia.example').record.id}/executar`);
  const field = (title: string) => findQuestionCard(page, title).getByRole('textbox').first();
  await expect(field('Quem acompanhou a visita?')).toBeEnabled();
  await phone.waitUntilIdle();
  // Done only once the form is enabled and idle, so that loading it isn't affected. The answer
  // typed next then stays unsaved, which brings up the notice with its unlock button.
  await page.evaluate(() => {
    window.phone.screenLock.engage();
    window.phone.lockVault();
    window.phone.screenLock.refuseNext();
  });
  await field('Quem acompanhou a visita?').fill('Maria');
  // Moves the focus on, so the notice is about the first question while another field has to stay
  // visible.
  await field('Nota geral do setor').click();
  const notice = page.getByRole('alert').filter({ hasText: 'a resposta de “Quem acompanhou a visita?”' });
  const unlock = notice.getByRole('button', { name: 'Desbloquear dados locais' });
  for (const size of [SMALL_SCREEN, ABOVE_KEYBOARD]) {
    await page.setViewportSize(size);
    await expectInFullView(field('Nota geral do setor'));
    await expectInFullView(notice);
  }
  await page.setViewportSize(SMALL_SCREEN);
  await expectInFullView(page.getByRole('button', { name: 'Próxima seção' }));
  // an invalid number has a message of its own
  await field('Nota geral do setor').fill('11');
  await field('Nota geral do setor').blur();
  await expect(notice).toContainText('Informe uma nota entre 0 e 10.');
  await unlock.click();
  // The locator requires the text about the unsaved answer, so this passes as soon as that text is
  // gone, even if another alert remains.
  await expect(notice).toBeHidden();
});
