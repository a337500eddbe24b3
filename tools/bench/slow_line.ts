import { Socket } from 'node:dgram';
import { IncomingMessage, Server } from 'node:http';

/**
 * Puts this process at the far end of a line on which a way there and back takes so many milliseconds. The browser's own
 * emulation of slow lines delays no media.
 */
export function slowDown(roundTrip: number): void {
  // Whatever is exchanged with a browser begins there: it is enough to hold back what comes in.
  delay(Server.prototype, 'request', roundTrip);
  delay(Socket.prototype, 'message', roundTrip);
}

function delay(emitter: Server | Socket, delayed: string, time: number): void {
  const { emit } = emitter;
  emitter.emit = function (this: unknown, event: string, ...details: unknown[]) {
    const tell = () => Reflect.apply(emit, this, [event, ...details]);
    if (event !== delayed) return tell();
    // A request may be given up on its way.
    if (details[0] instanceof IncomingMessage) details[0].on('error', () => {});
    setTimeout(tell, time);
    return true;
  };
}
