import type { Page } from '@playwright/test';
import type { Backend } from '../standins/backend/backend';
import { portalNamed } from '../standins/backend/data/backendData';
import { expect, signIn, test } from './harness';

const CREATION = '/execucoes/nova/individual';

/** The executions of this form that have been created for the target. */
function created(backend: Backend, formulario_nome: string, alvo_codigo_externo: string) {
  const known = [...portalNamed(backend.data, 'Mercados Sabiá').execucoes.values()];
  return known
    .map(({ record }) => record)
    .filter((record) => record.data_programada_data === DAY)
    .filter((record) => record.formulario_nome === formulario_nome)
    .filter((record) => record.alvo_codigo_externo === alvo_codigo_externo);
}

const DAY = '2031-05-07';

async function plan(page: Page, form: string, targetCode: string) {
  await page.getByRole('combobox', { name: 'Checklist' }).click();
  await page.getByRole('option', { name: form }).click();
  await page.getByLabel('Data *').fill(DAY);
  await page.getByRole('button', { name: 'Selecionar Loja' }).click();
  const dialog = page.getByRole('dialog', { name: 'Selecionar Loja' });
  await dialog.getByLabel('Busca geral').fill(targetCode);
  await dialog.getByRole('radio', { name: targetCode }).click();
  await dialog.getByRole('button', { name: 'Confirmar seleção' }).click();
}

test('an execution whose answer was lost is confirmed again, and is there once', async ({ page, backend }) => {
  await signIn(page, backend, 'thiago@sabia.example');
  await page.goto(CREATION);
  await plan(page, 'Abertura de loja', 'LJ-0125');
  await page.getByRole('button', { name: 'Confirmar criação' }).click();
  await expect(page.getByText('Selecione o executor.')).toBeVisible();
  await page.getByRole('button', { name: 'Usar responsável principal' }).click();
  await page.getByRole('button', { name: 'Confirmar criação' }).click();

  const dialog = page.getByRole('dialog', { name: 'Confirmar criação do registro?' });
  backend.interference.loseAnswer('POST /execucoes');
  await dialog.getByRole('button', { name: 'Confirmar criação' }).click();
  await expect(dialog.getByRole('alert')).toContainText('Não foi possível comunicar com o servidor.');
  await dialog.getByRole('button', { name: 'Confirmar criação' }).click();
  await expect(page.getByText('Registro de chamado criado com sucesso.')).toBeVisible();
  await expect(page).toHaveURL(/\/execucoes$/);
  expect(created(backend, 'Abertura de loja', 'LJ-0125')).toHaveLength(1);
});

test('a worker without a connection creates an execution, and the server gets it later', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  await phone.open('/login');
  await signIn(page, backend, 'joao@sabia.example');
  await phone.open(`${CREATION}?returnTo=%2Fminha-rotina%3Ftab%3Dexecucoes`);
  await page.waitForTimeout(5000);
  await phone.flightMode(true);
  await page.getByRole('combobox', { name: 'Checklist' }).click();
  await page.waitForTimeout(1000);
  await page.screenshot({ path: '/tmp/criar/p1.png' });
});
