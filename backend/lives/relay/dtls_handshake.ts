import type { RTCDtlsTransport } from 'werift';

type Encryption = NonNullable<RTCDtlsTransport['dtls']>;

const handshake = 22;
const clientHello = 1;
/** The length of the fields before the session id of a DTLS ClientHello: the version and 32 random bytes. */
const sessionPlace = 34;
const answering = 4;
const maxEarlyPackets = 10;
/** More than browsers send, whose certificates are small. */
const maxMessageLength = 20_000;
const maxFragments = 100;
const retry = 2;

/**
 * Handles the browser's first DTLS ClientHello. werift starts listening only a moment after ICE has connected and
 * misses it, and the browser waits two round trips before sending it again.
 */
export function answerFirstClientHello(transport: RTCDtlsTransport): void {
  const { connection } = transport.iceTransport;
  const early: Buffer[] = [];
  const keeping = connection.onData.subscribe((packet) => {
    // A manipulated browser could send any number, so only a few that look like a ClientHello are kept.
    const isGreeting = packet[0] === handshake && packet[13] === clientHello;
    if (isGreeting && early.length < maxEarlyPackets && early.push(packet) === 1) answer();
  });
  const listen = transport.start.bind(transport);
  let listening: Promise<void> | undefined;
  // werift calls this later as well.
  transport.start = () => {
    if (!listening) {
      keeping.unSubscribe();
      listening = listen();
      if (transport.dtls) {
        limitMessages(transport.dtls);
        skipCookieExchange(transport.dtls);
      }
      for (const packet of early) {
        try {
          connection.onData.execute(packet);
        } catch {
          // The packet wasn't a valid ClientHello.
        }
      }
    }
    return listening;
  };
  function answer(): void {
    if (connection.state === 'closed') return;
    // The ClientHello often arrives before ICE has chosen a connection. Nothing can be sent until then.
    if (connection.nominated) transport.start().catch(() => {});
    else setTimeout(answer, retry);
  }
}

/**
 * Ignores absurd messages. werift reserves the length that a message announces, up to 16 MB for a few bytes, and keeps
 * all fragments until the last one arrives.
 */
function limitMessages(encryption: Encryption): void {
  const join = encryption.handleFragmentHandshake.bind(encryption);
  let fragments = 0;
  encryption.handleFragmentHandshake = (messages) => {
    const usual = messages.filter(({ length, fragment_length }) => {
      return length <= maxMessageLength && (fragment_length === length || ++fragments <= maxFragments);
    });
    return join(usual);
  };
}

/**
 * Skips the cookie exchange of DTLS, which saves a round trip. werift asks for a second ClientHello to verify the
 * browser's address, but ICE has already done that. This uses internals of werift, so package.json pins its exact
 * version.
 */
function skipCookieExchange(encryption: Encryption): void {
  const handle = encryption.onHandleHandshakes;
  encryption.onHandleHandshakes = async (messages) => {
    const greeting = messages.find(({ msg_type }) => msg_type === clientHello);
    if (!greeting) return handle(messages);
    // A late repetition. werift would restart the handshake.
    if (encryption.connected) return;
    if (encryption.dtls.flight < answering) {
      const asked = withoutSending(encryption, () => handle([greeting]));
      // Without a cookie this wasn't a browser's ClientHello. The real one is still to come.
      if (!encryption.dtls.cookie) return asked.catch(() => {});
      countFromZero(encryption.dtls);
    }
    // Both sides sign the original messages, so the cookie is only inserted while werift checks it.
    const said = greeting.fragment;
    greeting.fragment = withCookie(said, encryption.dtls.cookie!);
    const answered = handle([greeting]);
    greeting.fragment = said;
    return answered;
  };
}

/** Runs `speak` without sending what it sends synchronously. */
function withoutSending<T>({ transport }: Encryption, speak: () => T): T {
  const { socket } = transport;
  const { send } = socket;
  socket.send = async () => {};
  try {
    return speak();
  } finally {
    socket.send = send;
  }
}

/**
 * werift's first answer would have sequence number 1, because it counts the request for a cookie, which was never sent.
 */
function countFromZero(state: Encryption['dtls']): void {
  let number: number | undefined;
  Object.defineProperty(state, 'sequenceNumber', {
    get: () => number ?? 0,
    set: (next: number) => {
      number = number === undefined ? 0 : next;
    },
  });
}

function withCookie(greeting: Buffer, cookie: Buffer): Buffer {
  const place = sessionPlace + 1 + greeting[sessionPlace]!;
  return Buffer.concat([
    greeting.subarray(0, place),
    Buffer.from([cookie.length]),
    cookie,
    greeting.subarray(place + 1),
  ]);
}
