// Runs the back-end in its own process, so that its work doesn't slow down the measurement.
import { readFileSync } from 'node:fs';
import { startServer } from '../../backend/server.ts';
import { slowDown } from './slow_line.ts';

if (Number(process.env.ROUND_TRIP)) slowDown(Number(process.env.ROUND_TRIP));

// Building the app sets `NODE_ENV=production` in this process, which would switch off the hooks for tests.
const { address, service } = await startServer({ port: 0, quiet: true, production: false, app: process.argv[2] });
const exchange = readFileSync(new URL('./media_exchange.html', import.meta.url));
service.media.on('/media/bench/exchange.html', () => ({ type: 'text/html; charset=utf-8', body: exchange }));
process.send!(address);
// Ends together with the measurement.
process.once('disconnect', () => process.exit());
