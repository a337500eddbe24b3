import { fileURLToPath } from 'node:url';
import { StateError } from './restart/state_database.ts';
import { startServer } from './server.ts';

const port = Number(process.env.PORT ?? 4420);
// Each port has a state folder of its own, because browsers keep a session per address.
const folder = process.env.STATE ?? fileURLToPath(new URL(`../.cache/backend-${port}`, import.meta.url));
const fresh = process.argv.includes('--fresh');

// Without a listener, the process would end when the log can't be written, for example on a full disk.
for (const log of [process.stdout, process.stderr]) log.on('error', () => {});
// Each message in the log begins with the time.
for (const level of ['log', 'error'] as const) {
  const write = console[level];
  console[level] = (...words) => write(new Date().toISOString(), ...words);
}

const { address, service, close } = await startServer({
  port,
  host: process.env.HOST,
  app: process.env.DIST,
  stateFolder: folder || undefined,
  fresh,
}).catch((error) => {
  console.error(error instanceof StateError ? `${error.message} ${error.cause ?? ''}` : error);
  process.exit(1);
});
// Already now, because Node doesn't retry a failed import. If the first photo came while too many files were open, all
// later ones would be refused.
import('sharp').catch(() => {});
if (service.isProduction) console.log(`Orvik Live: ${address}`);
else {
  // Without the time, because developers read it after `npm start`.
  process.stdout.write(`Orvik Live: ${address}
Entre com ana@orvik.test e a senha orvik1234. Neste computador, o código 000000 sempre vale.
Para publicar o serviço na internet, use NODE_ENV=production.
`);
}
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => close().then(() => process.exit(0)));
