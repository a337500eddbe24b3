import type { IncomingMessage } from 'node:http';

const localHost = /^(localhost|127(\.\d+){3}|\[::1\])(:\d+)?$/i;
const localAddress = /^(::1|(::ffff:)?127(\.\d+){3})$/i;

/** The sender of a request, according to the connection. */
export interface Caller {
  address: string;
  /** Whether the request comes from this machine. Always false in production. */
  isDeveloper: boolean;
}

export function callerOf(request: IncomingMessage, production: boolean): Caller {
  const { headers, socket } = request;
  const nearest = socket.remoteAddress ?? '';
  // The header is only trusted if the request came through a proxy on this machine, because other senders can forge it.
  const forwarded = localAddress.test(nearest) ? (headers['x-forwarded-for'] ?? headers['x-real-ip']) : undefined;
  const address = forwarded === undefined ? nearest : String(forwarded).split(',').at(-1)!.trim();
  return { address: networkOf(address), isDeveloper: !production && isFromDeveloper(request) };
}

/** Returns the network part of an IPv6 address, because a household has 2^64 of them. They count as one sender. */
function networkOf(address: string): string {
  if (!address.includes(':') || address.includes('.')) return address;
  const [start, end] = address.split('::').map((part) => part.split(':'));
  const zeros = end ? Array(Math.max(0, 8 - start!.length - end.length)).fill('0') : [];
  return [...start!, ...zeros, ...(end ?? [])].slice(0, 4).join(':');
}

/**
 * The hooks can act as any user, so they only accept requests from programs and pages on this machine. Requests through
 * a proxy count as coming from the address that it names.
 */
export function isFromDeveloper({ headers, socket }: IncomingMessage): boolean {
  const { host = '', origin, 'x-forwarded-for': forwarded } = headers;
  const addresses = [socket.remoteAddress ?? '', ...(forwarded === undefined ? [] : String(forwarded).split(','))];
  return (
    // The development server's proxies don't set these headers.
    headers['x-real-ip'] === undefined &&
    headers.forwarded === undefined &&
    addresses.every((address) => localAddress.test(address.trim())) &&
    // Protects against DNS rebinding, where a foreign host name resolves to this machine.
    localHost.test(host) &&
    (origin === undefined || localHost.test(origin.replace(/^https?:\/\//, '')))
  );
}
