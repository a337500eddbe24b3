import { isMedia, isStunMessage, parseMessage, type RTCPeerConnection, type StunProtocol } from 'werift';

/** More than a browser has at once, even if a router shows another one to each port. */
const maxSenders = 50;
/** Browsers send smaller packets. */
const maxPacketSize = 2_000;

/**
 * Drops packets of strangers. The ports receive packets from anybody, and werift reads them all: a single forged DTLS
 * alert would end the connection. Senders are known once they have signed a STUN message with a password of the connection.
 */
export function ignoreStrangers(peer: RTCPeerConnection): void {
  for (const { connection } of peer.iceTransports) {
    const senders = new Set<string>();
    const passwords = [connection.localPassword, connection.remotePassword].map((password) => Buffer.from(password));
    for (const { transport } of Reflect.get(connection, 'protocols') as StunProtocol[]) {
      const receive = transport.onData;
      transport.onData = (packet, address) => {
        if (packet.length > maxPacketSize) return;
        const sender = address.join(' ');
        if (isStunMessage(packet)) {
          if (!passwords.some((password) => parseMessage(packet, password))) return;
          // Browsers sign a message every few seconds, so those still in use are soon known again.
          if (senders.size >= maxSenders) senders.clear();
          senders.add(sender);
        }
        // Audio and video are authenticated themselves, and continue at once when a router gives the browser another port.
        if (senders.has(sender) || isMedia(packet)) receive(packet, address);
      };
    }
  }
}
