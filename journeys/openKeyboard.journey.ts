import type { Locator } from '@playwright/test';
import { expect, signIn, test } from './harness';

/** What is left of a small phone's screen above its keyboard. */
const LEFT = { width: 360, height: 300 };

/** Nothing lies over the element, whose every corner is in view once the page has come to rest. */
async function expectInFullView(element: Locator) {
  const isUncovered = () =>
    element.evaluate((shown) => {
      const { left, right, top, bottom } = shown.getBoundingClientRect();
      return [left + 2, (left + right) / 2, right - 2].every((x) =>
        [top + 2, bottom - 2].every((y) => shown.contains(document.elementFromPoint(x, y))),
      );
    });
  await expect.poll(isUncovered).toBe(true);
  await expect(element).toBeInViewport({ ratio: 1 });
}

test('with the keyboard open, the field being typed in and its message stay in view', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  const field = (label: string) =>
    page.locator('.MuiFormControl-root').filter({ has: page.getByLabel(label, { exact: true }) });

  await phone.open('/login');
  await page.getByLabel('Senha', { exact: true }).click();
  await page.setViewportSize(LEFT);
  await expectInFullView(field('Senha'));
  await page.getByLabel('E-mail', { exact: true }).fill('joao@sabia.example');
  await page.getByLabel('Senha', { exact: true }).fill('esquecida');
  await page.keyboard.press('Enter');
  // the answer takes room above the field
  await expect(page.getByText('E-mail ou senha inválidos.')).toBeInViewport({ ratio: 1 });
  await expectInFullView(field('Senha'));
  // and is out of view for whoever presses the button below
  await phone.flightMode(true);
  await page.getByRole('button', { name: 'Entrar' }).click();
  await expect(page.getByText('Não foi possível conectar ao servidor')).toBeInViewport({ ratio: 1 });
  await phone.flightMode(false);
  await page.setViewportSize({ width: 360, height: 640 });

  await signIn(page, backend, 'joao@sabia.example');
  await phone.open('/meu-perfil/seguranca');
  await page.getByLabel('Confirmar nova senha').click();
  await page.setViewportSize(LEFT);
  await expectInFullView(field('Confirmar nova senha'));
  await page.keyboard.press('Enter');
  await expect(page.getByLabel('Senha atual')).toBeFocused();
  await expectInFullView(field('Senha atual'));
});
