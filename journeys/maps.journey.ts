/*
 * Opens the maps of targets and of executions and judges them by their markers, their accessible
 * names and what remains after going back. Most tests use the phone, with taps and its back
 * button; the last one uses a plain page and the links of the app. The expected names and marker
 * counts come from the backend's sample data, so changing that data can break these tests.
 */
import { getAccountByEmail, getPortalByName } from '../standins/backend/data/backendData';
import { listAccessibilityFaults } from './accessibilityFaults';
import { aimAt, expect, signIn, test } from './harness';

test('a worker without a connection can open a target from the map and return to the same place', async ({
  phone,
  backend,
}) => {
  await phone.open('/login');
  await signIn(phone.page, backend, 'thiago@sabia.example');
  await phone.open('/alvos');
  const { page } = phone;
  // the phone downloads all targets before it shows the first
  await expect(page.getByRole('button', { name: 'Sabiá' }).first()).toBeVisible({ timeout: 30_000 });
  expect(await listAccessibilityFaults(page)).toEqual([]);

  await phone.setFlightMode(true);
  // The search leaves a single target, hence the "1 no mapa" below.
  await page.getByRole('searchbox', { name: 'Buscar lojas' }).pressSequentially('mooca 286');
  await page.getByRole('button', { name: 'Mapa' }).tap();
  await expect(page.getByText('Mapa-base requer conexão.')).toBeVisible();
  await expect(page.getByText('1 no mapa · 0 sem coordenadas')).toBeVisible();
  // Limited to the map, since the button that opens the target's page contains the same name,
  // followed by the city.
  const pin = page.getByRole('application').getByRole('button', { name: 'Mooca 286' });
  await pin.tap();
  await page.getByRole('button', { name: 'Mooca 286 São Paulo' }).tap();
  await expect(page.getByRole('heading', { name: 'Mooca 286' })).toBeVisible();
  await phone.pressBack();
  // The pin is visible only if going back restored the map instead of the list.
  await expect(pin).toBeVisible();
});

test('a team leader can show the executions of a single worker on the map', async ({ phone, backend }) => {
  await phone.open('/login');
  const { page } = phone;
  await signIn(page, backend, 'patricia@sabia.example');
  await phone.open('/minha-rotina?view=mapa&escopo=EQUIPE');
  const map = page.getByRole('region', { name: 'Mapa de lojas' });
  await expect(map).toHaveAccessibleName('Mapa de lojas com 33 marcadores');
  // Coordinates grow downwards, so the largest bottom edge belongs to the lowest marker. With
  // bottoms of 310 and 540 the result is 540, which fits above a legend that starts at 560.
  const lowestMarker = () =>
    map
      .locator('.leaflet-marker-icon')
      .evaluateAll((markers) => Math.max(...markers.map((each) => each.getBoundingClientRect().bottom)));
  const legend = await page.getByRole('group', { name: 'Legenda' }).boundingBox();
  // Polls, as the map may still be moving. A legend without a box gives a limit of 0, which
  // markers in view exceed, so the test fails then.
  await expect.poll(lowestMarker).toBeLessThanOrEqual(legend?.y ?? 0);
  await page.getByRole('button', { name: 'Equipe no mapa' }).tap();
  await page.getByRole('button', { name: 'Destacar: João' }).tap();
  await expect(map).toHaveAccessibleName('Mapa de lojas com 23 marcadores');

  await page.getByRole('button', { name: 'Abrir loja' }).first().tap();
  const details = page.getByTestId('routine-map-bottom-sheet');
  await expect(details.getByText('João Batista Ferreira').first()).toBeVisible();
  await expect(map.getByRole('button', { name: 'Carapicuíba 317' })).toBeInViewport();

  await phone.pressBack();
  await expect(details).toBeHidden();
  // Going back closed only the details. The choice of a single worker remains until it is lifted
  // here, which brings back all 33 markers.
  await page.getByRole('button', { name: 'Toda a equipe' }).tap();
  await expect(map).toHaveAccessibleName('Mapa de lojas com 33 marcadores');
});

test('a second tap on a target of the map does not start the execution that has just appeared', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  await phone.open('/login');
  await signIn(page, backend, 'joao@sabia.example');
  await phone.open('/minha-rotina?view=mapa');
  await page.getByRole('searchbox', { name: 'Buscar chamados' }).fill('361');
  const target = page.getByRole('region', { name: 'Mapa de lojas' }).locator('.leaflet-marker-icon');
  await expect(target).toHaveCount(1);
  await phone.waitUntilIdle();
  const start = page.getByRole('button', { name: 'Iniciar preenchimento' });
  await target.tap();
  // Prepared while the button is on screen, but carried out only after the details were closed and
  // opened again, when the button has just reappeared under the finger.
  const secondTap = await aimAt(start);
  await phone.pressBack();
  await expect(start).toBeHidden();
  await target.tap();
  await start.waitFor();
  await secondTap();
  // Had the tap started the execution, the button would be gone and the address would have left
  // the map.
  await expect(start).toBeVisible();
  await phone.waitUntilIdle();
  await expect(page).toHaveURL(/view=mapa/);
});

test('the map of executions opens at its last position, unless no execution is left there', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'joao@sabia.example');
  await page.goto('/minha-rotina?view=mapa');
  const map = page.getByRole('region', { name: 'Mapa de lojas' });
  const near = map.getByRole('button', { name: 'Carapicuíba 317' });
  const far = map.getByRole('button', { name: 'Mooca 286' });
  const comeBack = async () => {
    await page.getByRole('link', { name: 'Lojas' }).click();
    // Makes sure that the map is really gone, so that the checks after the return can't pass on
    // the old one.
    await expect(map).toBeHidden();
    await page.getByRole('link', { name: 'Meus Chamados' }).click();
    await page.getByRole('button', { name: 'Visualizar em mapa' }).click();
  };
  await page.getByRole('button', { name: 'Abrir loja Atacado Sabiá Carapicuíba 317' }).click();
  // Opening the near target moves the map so that the far one is out of view. This is the position
  // that must survive leaving the page.
  await expect(far).toBeHidden();
  await comeBack();
  await expect(near).toBeVisible();
  await expect(far).toBeHidden();

  const { id } = getAccountByEmail(backend.data, 'joao@sabia.example');
  for (const { record } of getPortalByName(backend.data, 'Mercados Sabiá').execucoes.values()) {
    // Changes the server's data directly and only for this worker. With nothing left at the
    // remembered position, the map must show the remaining executions instead, including the far
    // one.
    if (record.usuario_id === id && record.alvo_nome.includes('Carapicuíba')) record.status = 'CANCELADA';
  }
  await comeBack();
  await expect(far).toBeVisible();
});
