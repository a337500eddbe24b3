import {
  CandidatePairState,
  isMedia,
  isStunMessage,
  parseMessage,
  type RTCPeerConnection,
  type StunProtocol,
} from 'werift';

type Connection = RTCPeerConnection['iceTransports'][number]['connection'];

/** More than a browser has at once, even if a router shows another one to each port. */
const maxSenders = 50;
/** Browsers send smaller packets. */
const maxPacketSize = 2_000;
/** Browsers send STUN messages or reports about the media more often. */
const maxSilence = 4_000;

/**
 * Drops packets of strangers. The ports receive packets from anybody, and werift reads them all: a single forged DTLS
 * alert would end the connection. Senders are known once they have signed a STUN message with a password of the connection.
 */
export function ignoreStrangers(peer: RTCPeerConnection): void {
  for (const { connection } of peer.iceTransports) {
    const senders = new Set<string>();
    /** When the address to which the relay sends was last heard. */
    let lastPacketAt = performance.now();
    const passwords = [connection.localPassword, connection.remotePassword].map((password) => Buffer.from(password));
    for (const protocol of Reflect.get(connection, 'protocols') as StunProtocol[]) {
      const { transport } = protocol;
      const receive = transport.onData;
      transport.onData = (packet, address) => {
        if (packet.length > maxPacketSize) return;
        const sender = address.join(' ');
        let isNominated = false;
        if (isStunMessage(packet)) {
          const message = passwords.map((password) => parseMessage(packet, password)).find(Boolean);
          if (!message) return;
          isNominated = message.attributesKeys.includes('USE-CANDIDATE');
          // Browsers sign a message every few seconds, so those still in use are soon known again.
          if (senders.size >= maxSenders) senders.clear();
          senders.add(sender);
        }
        const now = performance.now();
        const { nominated } = connection;
        if (nominated?.protocol === protocol && nominated.remoteAddr.join(' ') === sender) lastPacketAt = now;
        // Firefox nominates addresses only while it connects, so a silent one is replaced as well.
        else if (isNominated || (senders.has(sender) && now - lastPacketAt > maxSilence)) {
          sendTo(connection, protocol, sender);
        }
        // Audio and video are authenticated themselves, and continue at once when a router gives the browser another port.
        if (senders.has(sender) || isMedia(packet)) receive(packet, address);
      };
    }
  }
}

/**
 * Sends to this address of the browser from now on, if it has answered a check. The address changes when the browser's
 * router chooses another port, or when a phone leaves the Wi-Fi. werift would send to the first one until that has been
 * silent for 30 seconds.
 */
function sendTo(connection: Connection, protocol: StunProtocol, address: string): void {
  const pair = connection.candidatePairs.find((each) => {
    return each.protocol === protocol && each.remoteAddr.join(' ') === address;
  });
  // werift chooses the first address itself.
  if (connection.nominated && pair?.state === CandidatePairState.SUCCEEDED) connection.nominated = pair;
}
