/** Speed of the stand-in backend: if it was slow, other benchmarks would only measure that. */
import { once } from 'node:events';
import { createServer } from 'node:http';
import { type AddressInfo, connect, type Socket } from 'node:net';
import type { SessionRecord } from '../../src/client/records/account';
import { createBackend } from '../../standins/backend/backend';

const REQUESTS = 20_000;
/**
 * Must divide both the full amount and its tenth: 20,000 / 16 = 1,250 requests per socket, and
 * 2,000 / 16 = 125. With a remainder, each socket would send one request more than the rate
 * accounts for.
 */
const CONNECTIONS = 16;

export async function run() {
  const backend = await createBackend({
    serverId: 'bench',
    publicApiUrl: 'https://api.tovalin.example',
    size: 'large',
  });
  const server = createServer((request, response) => backend.handle(request, response));
  // Port 0 lets the system pick a free port, which is known only once the server listens.
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const { port } = server.address() as AddressInfo;
  const [user] = backend.users;
  const signIn = await fetch(`http://127.0.0.1:${port}/auth/login`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ email: user?.email, senha: user?.password }),
  });
  const { access_token } = (await signIn.json()) as SessionRecord;

  const measured = [];
  for (const path of ['/auth/me', '/alvos/classificacoes']) {
    // A warm-up whose rate is dropped, so that code running for the first time doesn't lower the
    // measured one.
    await measureRequestsPerSecond(port, path, access_token, REQUESTS / 10);
    const rate = await measureRequestsPerSecond(port, path, access_token, REQUESTS);
    measured.push({ name: `Stand-in backend, GET ${path}`, value: `${Math.round(rate)} requests/s` });
  }
  // `fetch` may keep its connection from the sign-in open, and `close` doesn't cut connections in
  // use.
  server.closeAllConnections();
  server.close();
  await backend.close();
  return measured;
}

/** Writes plain HTTP to sockets, as a complete HTTP client would cost more time than the responses. */
async function measureRequestsPerSecond(port: number, path: string, token: string, amount: number) {
  // HTTP/1.1 keeps a connection open unless told otherwise, so one socket can repeat this request.
  const request = `GET ${path} HTTP/1.1\r\nHost: 127.0.0.1\r\nAuthorization: Bearer ${token}\r\n\r\n`;
  const sockets = Array.from({ length: CONNECTIONS }, () => connect(port, '127.0.0.1'));
  const start = performance.now();
  await Promise.all(sockets.map((socket) => repeatRequest(socket, request, amount / CONNECTIONS)));
  const seconds = (performance.now() - start) / 1000;
  for (const socket of sockets) socket.destroy();
  return amount / seconds;
}

/**
 * Keeps a single request under way per socket: the next is written only after the whole response
 * has arrived. A chunk that comes while `received` is 0 therefore begins a new response.
 */
function repeatRequest(socket: Socket, request: string, times: number): Promise<void> {
  return new Promise((resolve, reject) => {
    let left = times;
    let received = 0;
    let expected = 0;
    socket.on('error', reject);
    socket.on('data', (chunk) => {
      if (received === 0) {
        // Latin-1 makes one character of each byte, so `head.length` is also the size of the head
        // in bytes. The head must arrive whole in the first chunk.
        const head = chunk.toString('latin1', 0, chunk.indexOf('\r\n\r\n'));
        if (!head.startsWith('HTTP/1.1 200')) reject(new Error(head));
        // The 4 is the blank line after the head. A head of 150 bytes and a body of 300 make 454,
        // so chunks of 400 and 54 bytes complete the response at the second.
        expected = head.length + 4 + Number(/content-length: (\d+)/i.exec(head)?.[1]);
      }
      received += chunk.length;
      if (received < expected) return;
      received = 0;
      left -= 1;
      if (left > 0) socket.write(request);
      else resolve();
    });
    socket.write(request);
  });
}
