/** What `npm start` runs: the server with its sample data, and the words that greet a newcomer. */
import { startServer } from './server';

const server = await startServer({
  port: Number(process.env.PORT ?? 5173),
  pages: process.argv.includes('--built') ? 'built' : 'development',
  size: process.argv.includes('--large') ? 'large' : 'normal',
});
const { users } = await server.backend();
const width = Math.max(...users.map((user) => user.email.length));

process.stdout.write(`
Tovalin is running, with sample data that starts afresh each time.

  Browser  ${server.url}
  Phone    ${server.phoneUrl}

Sign in as (all with the password "${users[0]?.password}"):
${users.map((user) => `  ${user.email.padEnd(width)}  ${user.purpose}`).join('\n')}

`);
