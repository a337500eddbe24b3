import { Socket } from 'node:dgram';
import { IncomingMessage, Server } from 'node:http';

/** Simulates network latency for this process. The browser's own emulation doesn't delay media. */
export function slowDown(roundTrip: number): void {
  // Delays only incoming data, because the browser starts every exchange.
  delay(Server.prototype, 'request', roundTrip);
  delay(Socket.prototype, 'message', roundTrip);
}

function delay(emitter: Server | Socket, delayed: string, time: number): void {
  const { emit } = emitter;
  emitter.emit = function (this: unknown, event: string, ...details: unknown[]) {
    const tell = () => Reflect.apply(emit, this, [event, ...details]);
    if (event !== delayed) return tell();
    // The browser may abort a request during the delay.
    if (details[0] instanceof IncomingMessage) details[0].on('error', () => {});
    setTimeout(tell, time);
    return true;
  };
}
