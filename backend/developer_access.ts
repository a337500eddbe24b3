import type { IncomingMessage } from 'node:http';

const localHost = /^(localhost|127(\.\d+){3}|\[::1\])(:\d+)?$/i;
const localAddress = /^(::1|(::ffff:)?127(\.\d+){3})$/i;

/**
 * The hooks can act as anybody: they are for whoever sits at this machine, not for its network, nor for a web page that
 * happens to be open here. What comes through a proxy counts as coming from the address that the proxy names.
 */
export function isFromDeveloper({ headers, socket }: IncomingMessage): boolean {
  const { host = '', origin, 'x-forwarded-for': forwarded } = headers;
  const addresses = [socket.remoteAddress ?? '', ...(forwarded === undefined ? [] : String(forwarded).split(','))];
  return (
    addresses.every((address) => localAddress.test(address.trim())) &&
    // A foreign name may have been made to lead here.
    localHost.test(host) &&
    (origin === undefined || localHost.test(origin.replace(/^https?:\/\//, '')))
  );
}
