/** Vault transactions per answer on the phone: each waits for the ones before it and drains the battery. */
import type { Page } from '@playwright/test';
import { Phone, signIn } from '../../journeys/harness';
import { getAccountByEmail, getPortalByName } from '../../standins/backend/data/backendData';
import { withBrowser } from '../withBrowser';

const FORM = 'Anotação de visita';

/** Counts the transactions since `moment`: those that wrote something, and the others. */
async function countTransactionsSince(page: Page, moment: number) {
  const calls = await page.evaluate(() => window.phone.calls());
  // `calls` covers the whole log of the page, so earlier work is dropped here; a call made exactly
  // at `moment` still counts.
  const operations = calls.filter(({ at }) => at >= moment).map(({ operation }) => operation);
  // Each part holds the operations between one `beginTransaction` and the next, and `slice(1)`
  // drops what came before the first. "beginTransaction putEntry beginTransaction" gives "
  // putEntry " and "", so one written and one other. An operation is credited to the latest
  // transaction begun, which is right only while transactions don't overlap.
  const transactions = operations.join(' ').split('beginTransaction').slice(1);
  const written = transactions.filter((transaction) => transaction.includes('putEntry')).length;
  return { written, read: transactions.length - written };
}

export function run() {
  return withBrowser('normal', async ({ browser, server, backend }) => {
    const email = 'joao@sabia.example';
    const worker = getAccountByEmail(backend.data, email).id;
    const planned = [...getPortalByName(backend.data, 'Mercados Sabiá').execucoes.values()].find(
      ({ record }) =>
        record.formulario_nome === FORM && record.usuario_id === worker && record.status === 'PENDENTE',
    );
    if (!planned) throw new Error('There is nothing to fill.');
    const context = await browser.newContext();
    const phone = new Phone(context, server.phoneUrl, await context.newPage());
    await phone.open('/login');
    await signIn(phone.page, backend, email);
    // What signing in started must settle while there is a network, as the execution is opened
    // without one.
    await phone.waitUntilIdle();
    await phone.setFlightMode(true);
    await phone.open(`/execucoes/${planned.record.id}/executar`);
    const answer = phone.page.locator('[id^="execution-question-"]').getByRole('textbox').first();
    // the first answer isn't measured, as it also starts the execution
    await answer.fill('Extintor');
    await answer.blur();
    await phone.waitUntilIdle();

    // Read from the page's own clock, and only once the phone is idle, so that calls for the first
    // answer lie before it.
    const moment = await phone.page.evaluate(() => Date.now());
    // The text differs from the first answer, so the field really changes again.
    await answer.fill('Extintor vencido');
    await answer.blur();
    // Counting before the phone is idle would miss transactions that are still to come.
    await phone.waitUntilIdle();
    const { written, read } = await countTransactionsSince(phone.page, moment);
    return [
      {
        name: 'One answer on the phone, transactions of the vault (to write it: 1, to show it: at most 3)',
        value: `${written} + ${read}`,
      },
    ];
  });
}
