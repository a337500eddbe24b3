// The back-end in a process of its own: its work must not take the browser's place, nor the measurement's.
import { readFileSync } from 'node:fs';
import { startServer } from '../../backend/server.ts';
import { slowDown } from './slow_line.ts';

if (Number(process.env.ROUND_TRIP)) slowDown(Number(process.env.ROUND_TRIP));

// A build of the app leaves this process an environment of production, where nobody may act as somebody else.
const { address, service } = await startServer({ port: 0, quiet: true, production: false, app: process.argv[2] });
const exchange = readFileSync(new URL('./media_exchange.html', import.meta.url));
service.media.on('/media/bench/exchange.html', () => ({ type: 'text/html; charset=utf-8', body: exchange }));
process.send!(address);
// Whoever started it is gone.
process.once('disconnect', () => process.exit());
