/**
 * Shared by all journeys: the built program on its own server with fresh sample data, and ways to simulate failures
 * (see `Backend.interference`, `Backend.log` and `PhoneKnobs`).
 *
 * In a new dialog, the program ignores a click near the one that has opened it, as the second of a double click. To use a
 * button there at once, press Enter.
 */
import {
  type BrowserContext,
  test as base,
  expect,
  type Locator,
  type Page,
  type Request,
} from '@playwright/test';
import type { Backend } from '../standins/backend/backend';
import { getPortalByName } from '../standins/backend/data/backendData';
import { type StandInServer, startServer } from '../standins/server';

export { expect };

declare global {
  /** The phone's shell, for journeys that call it directly. */
  const Capacitor: {
    nativePromise<Result>(plugin: string, operation: string, call?: object): Promise<Result>;
  };
}

/** Milliseconds without activity after which the program is idle; it pauses for almost as long between two syncs. */
const IDLE_TIME = 2750;

/** The program in the Android shell. The phone's storage survives `killAndReopen`, until the test ends. */
export class Phone {
  private readonly pending = new Set<Request>();
  private requestCount = 0;

  constructor(
    private readonly context: BrowserContext,
    private readonly address: string,
    public page: Page,
  ) {
    context.on('request', (request) => {
      this.requestCount += 1;
      this.pending.add(request);
    });
    context.on('requestfinished', (request) => this.pending.delete(request));
    context.on('requestfailed', (request) => this.pending.delete(request));
  }

  async open(path = '/') {
    await this.page.goto(this.address + path);
  }

  async setFlightMode(on: boolean) {
    await this.page.evaluate((flight) => window.phone.flightMode(flight), on);
  }

  /** Waits until the program makes no more requests or shell calls. */
  async waitUntilIdle() {
    let before = '';
    let quietSince = 0;
    await expect(async () => {
      const calls = await this.page.evaluate(() => window.phone.calls().length);
      const activity = `${calls} ${this.requestCount}`;
      if (activity !== before || this.pending.size > 0) quietSince = Date.now();
      before = activity;
      expect(Date.now() - quietSince).toBeGreaterThan(IDLE_TIME);
    }).toPass({ intervals: [250] });
  }

  async pressBack() {
    await this.page.evaluate(() => window.phone.back());
  }

  /** Kills the app in the middle of whatever it does, and starts it again. */
  async killAndReopen(path = '/') {
    await this.page.evaluate(() => window.phone.kill());
    await this.page.close({ runBeforeUnload: false });
    this.pending.clear();
    this.page = await this.context.newPage();
    await this.open(path);
  }
}

interface Journey {
  backend: Backend;
  phone: Phone;
  /** A page in another browser, with a storage of its own. */
  otherBrowser: Page;
}

export const test = base.extend<Journey, { server: StandInServer }>({
  server: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names of the fixtures it needs from this pattern
    async ({}, use) => {
      const server = await startServer({ port: 0, pages: 'built' });
      await use(server);
      await server.close();
    },
    { scope: 'worker' },
  ],
  baseURL: async ({ server }, use) => use(server.url),
  backend: [
    async ({ server }, use) => {
      await server.resetBackends();
      await use(await server.backend());
    },
    { auto: true },
  ],
  phone: async ({ playwright, server, contextOptions }, use) => {
    // a persistent profile: a private window keeps no copy of files in IndexedDB, unlike a phone
    const context = await playwright.chromium.launchPersistentContext('', {
      ...contextOptions,
      locale: 'pt-BR',
      timezoneId: 'America/Sao_Paulo',
      viewport: { width: 390, height: 800 },
      hasTouch: true,
    });
    const [page = await context.newPage()] = context.pages();
    await use(new Phone(context, server.phoneUrl, page));
    await context.close();
  },
  otherBrowser: async ({ browser, baseURL, contextOptions }, use) => {
    const context = await browser.newContext({ ...contextOptions, baseURL });
    await use(await context.newPage());
    await context.close();
  },
});

/**
 * Returns a function that presses where this element is now, or so many pixels beside it, whatever has moved there since.
 * On a busy machine, the press comes later, but the event has the time at which the user has pressed.
 */
export async function aimAt(element: Locator, beside = 0) {
  const place = await element.boundingBox();
  if (!place) throw new Error('There is nothing to press.');
  const page = element.page();
  // `page.mouse` would wait for a busy page before each event
  const mouse = await page.context().newCDPSession(page);
  const aimedAt = Date.now();
  const press = {
    x: place.x + place.width / 2 + beside,
    y: place.y + place.height / 2,
    button: 'left',
    clickCount: 1,
  } as const;
  return async (delay = 200) => {
    const time = aimedAt + delay;
    await page.waitForTimeout(Math.max(0, time - Date.now()));
    const types = ['mouseMoved', 'mousePressed', 'mouseReleased'] as const;
    await Promise.all(
      types.map((type) => mouse.send('Input.dispatchMouseEvent', { ...press, type, timestamp: time / 1000 })),
    );
  };
}

/** Fills in and submits the sign-in page. `password` is only needed if it isn't the sample user's own. */
export async function submitCredentials(page: Page, backend: Backend, email: string, password?: string) {
  const known = password ?? backend.users.find((user) => user.email === email)?.password;
  if (!known) throw new Error(`There is no sample user "${email}".`);
  await page.getByLabel('E-mail', { exact: true }).fill(email);
  await page.getByLabel('Senha', { exact: true }).fill(known);
  await page.getByRole('button', { name: /^(Fazer login|Entrar)$/ }).click();
}

/** Signs in through the page; `portal` is chosen when the account has several. */
export async function signIn(page: Page, backend: Backend, email: string, portal?: string) {
  if (!page.url().includes('/login')) await page.goto('/login');
  await submitCredentials(page, backend, email);
  if (portal) await page.getByRole('listitem').filter({ hasText: portal }).getByRole('button').click();
  // "/" only redirects to the user's first screen
  await page.waitForURL(({ pathname }) => !/^\/($|login|selecionar-portal)/.test(pathname));
}

/** Signs out through the menu, and waits for it: a page loaded earlier would still be signed in. */
export async function signOut(page: Page) {
  if (page.url().includes('//phone.')) {
    await page.getByRole('button', { name: 'Meu perfil' }).click();
    await page.getByRole('menuitem', { name: 'Sair' }).click();
  } else {
    await page.getByRole('button', { name: 'Sair' }).click();
  }
  await expect(page).toHaveURL(/\/login/);
}

export async function changePortal(page: Page, from: string, to: string) {
  await page.getByRole('button', { name: from }).click();
  await page.getByRole('menuitem', { name: to }).click();
}

/** Leaves the sample user Sônia, who can read everything, only these permissions. */
export function setSoniasPermissions(backend: Backend, ...permissions: string[]) {
  for (const profile of getPortalByName(backend.data, 'Mercados Sabiá').perfis.values()) {
    if (profile.nome === 'Consulta') profile.permissoes = permissions;
  }
}
