import type { Locator } from '@playwright/test';
import { expect, signIn, test } from './harness';

const PHONE = { width: 390, height: 800 };

test('another press on the chosen target takes the choice back, and no column is squeezed out of sight', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'thiago@sabia.example');
  await page.goto('/execucoes/nova/individual');
  await page.getByRole('combobox', { name: 'Checklist' }).click();
  await page.getByRole('option', { name: 'Abertura de loja' }).click();
  await page.getByRole('button', { name: 'Selecionar Loja' }).click();
  const dialog = page.getByRole('dialog', { name: 'Selecionar Loja' });
  const choice = dialog.getByRole('radio', { name: 'LJ-0011' });

  async function pressTwice(place: Locator) {
    await place.click();
    await expect(choice).toBeChecked();
    await place.click();
    await expect(choice).not.toBeChecked();
  }
  await choice.dblclick();
  await expect(choice).toBeChecked();
  await choice.click();
  await expect(choice).not.toBeChecked();
  await pressTwice(dialog.getByText('Atacado Sabiá Bauru 11', { exact: true }));
  const edge = dialog.getByRole('separator', { name: 'Largura de Nome' });
  const { x = 0, y = 0 } = (await edge.boundingBox()) ?? {};
  await page.mouse.move(x + 4, y + 4);
  await page.mouse.down();
  await page.mouse.move(x - 600, y + 4);
  await page.mouse.up();
  await expect(edge).toHaveAttribute('aria-valuenow', '180');

  await page.setViewportSize(PHONE);
  await pressTwice(choice);
  await pressTwice(dialog.getByText('LJ-0011 - '));

  // the phone's own bar, with the clock, lies over whatever takes the whole screen
  const device = await page.context().newCDPSession(page);
  await device.send('Emulation.setSafeAreaInsetsOverride', { insets: { top: 40 } });
  const wayOut = dialog.getByRole('button', { name: 'Fechar' });
  await expect.poll(async () => (await wayOut.boundingBox())?.y).toBeGreaterThanOrEqual(40);
});
