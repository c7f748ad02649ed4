import { createServer } from 'node:net';

/** "localhost" means both, and a browser may try either first. */
const LOCAL_HOSTS = ['127.0.0.1', '::1'];

/** The port itself, or the next one above it that nobody uses. */
export async function nextFreePort(port: number): Promise<number> {
  const taken = await Promise.all(LOCAL_HOSTS.map((host) => isTaken(port, host)));
  return taken.includes(true) ? nextFreePort(port + 1) : port;
}

function isTaken(port: number, host: string): Promise<boolean> {
  return new Promise((resolve) => {
    const probe = createServer();
    // any other failure says that the machine has no such address
    probe.once('error', (failure: NodeJS.ErrnoException) => resolve(failure.code === 'EADDRINUSE'));
    probe.listen(port, host, () => probe.close(() => resolve(false)));
  });
}
