import { createServer } from 'node:net';

/** "localhost" can be either address, and browsers differ in which they try first. */
const LOCAL_HOSTS = ['127.0.0.1', '::1'];

/** Returns this port or, if it is in use, the next free one above it. */
export async function findFreePort(port: number): Promise<number> {
  const taken = await Promise.all(LOCAL_HOSTS.map((host) => isPortTaken(port, host)));
  return taken.includes(true) ? findFreePort(port + 1) : port;
}

function isPortTaken(port: number, host: string): Promise<boolean> {
  return new Promise((resolve) => {
    const probe = createServer();
    // other errors mean that the machine doesn't have this address
    probe.once('error', (failure: NodeJS.ErrnoException) => resolve(failure.code === 'EADDRINUSE'));
    probe.listen(port, host, () => probe.close(() => resolve(false)));
  });
}
