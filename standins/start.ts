/** Runs with `npm start`: starts the server with sample data, and prints its addresses and the users to sign in as. */
import { findFreePort } from './freePort';
import { startServer } from './server';

const wantedPort = Number(process.env.PORT ?? 5173);
const port = await findFreePort(wantedPort);
const server = await startServer({
  port,
  pages: process.argv.includes('--built') ? 'built' : 'development',
  size: process.argv.includes('--large') ? 'large' : 'normal',
});
const { users } = await server.backend();
const width = Math.max(...users.map((user) => user.email.length));

if (port !== wantedPort) {
  process.stdout.write(`\nAnother program uses port ${wantedPort}, so this one takes ${port}.\n`);
}
process.stdout.write(`
Tovalin is running, with sample data that starts afresh each time.

  Browser  ${server.url}
  Phone    ${server.phoneUrl}  (make the window as narrow as a phone)

Sign in as (all with the password "${users[0]?.password}"):
${users.map((user) => `  ${user.email.padEnd(width)}  ${user.purpose}`).join('\n')}

`);
