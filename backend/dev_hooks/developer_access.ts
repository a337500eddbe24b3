import type { IncomingMessage } from 'node:http';

const localHost = /^(localhost|127(\.\d+){3}|\[::1\])(:\d+)?$/i;
const localAddress = /^(::1|(::ffff:)?127(\.\d+){3})$/i;

/** Who sends a request, as far as the connection tells. */
export interface Caller {
  address: string;
  /** Sits at this machine. Nobody does in production. */
  isDeveloper: boolean;
}

export function callerOf(request: IncomingMessage, production: boolean): Caller {
  const { headers, socket } = request;
  const nearest = socket.remoteAddress ?? '';
  // Only a proxy of this machine is believed: from anywhere else, the header says whatever its sender likes.
  const forwarded = localAddress.test(nearest) ? (headers['x-forwarded-for'] ?? headers['x-real-ip']) : undefined;
  const address = forwarded === undefined ? nearest : String(forwarded).split(',').at(-1)!.trim();
  return { address: networkOf(address), isDeveloper: !production && isFromDeveloper(request) };
}

/** A household has one address of IPv4, but 2^64 of IPv6: they count as one sender. */
function networkOf(address: string): string {
  if (!address.includes(':') || address.includes('.')) return address;
  const [start, end] = address.split('::').map((part) => part.split(':'));
  const zeros = end ? Array(Math.max(0, 8 - start!.length - end.length)).fill('0') : [];
  return [...start!, ...zeros, ...(end ?? [])].slice(0, 4).join(':');
}

/**
 * The hooks can act as anybody: they are for whoever sits at this machine, not for its network, nor for a web page that
 * happens to be open here. What comes through a proxy counts as coming from the address that the proxy names.
 */
export function isFromDeveloper({ headers, socket }: IncomingMessage): boolean {
  const { host = '', origin, 'x-forwarded-for': forwarded } = headers;
  const addresses = [socket.remoteAddress ?? '', ...(forwarded === undefined ? [] : String(forwarded).split(','))];
  return (
    // The proxies of the development server name nobody in these.
    headers['x-real-ip'] === undefined &&
    headers.forwarded === undefined &&
    addresses.every((address) => localAddress.test(address.trim())) &&
    // A foreign name may have been made to lead here.
    localHost.test(host) &&
    (origin === undefined || localHost.test(origin.replace(/^https?:\/\//, '')))
  );
}
