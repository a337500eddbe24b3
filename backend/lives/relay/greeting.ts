import type { RTCDtlsTransport } from 'werift';

type Encryption = NonNullable<RTCDtlsTransport['dtls']>;

const handshake = 22;
const clientHello = 1;
/** What a greeting carries before its session: the version and 32 random bytes. */
const sessionPlace = 34;
const answering = 4;
const mostKept = 10;
const retry = 2;

/**
 * Answers a browser's first greeting. Left to itself, the library misses it, because it begins to listen a moment after
 * a way through the network is found, and the browser waits two round trips before it greets again.
 */
export function answerFirstGreeting(transport: RTCDtlsTransport): void {
  const { connection } = transport.iceTransport;
  const early: Buffer[] = [];
  const keeping = connection.onData.subscribe((packet) => {
    // Anybody can send anything here.
    const isGreeting = packet[0] === handshake && packet[13] === clientHello;
    if (isGreeting && early.length < mostKept && early.push(packet) === 1) answer();
  });
  const listen = transport.start.bind(transport);
  let listening: Promise<void> | undefined;
  // The library calls this too, when it gets there.
  transport.start = () => {
    if (!listening) {
      keeping.unSubscribe();
      listening = listen();
      if (transport.dtls) greetOnce(transport.dtls);
      for (const packet of early) {
        try {
          connection.onData.execute(packet);
        } catch {
          // It only looked like a greeting.
        }
      }
    }
    return listening;
  };
  function answer(): void {
    if (connection.state === 'closed') return;
    // The greeting often overtakes the last word about the way, and until then nothing can be sent.
    if (connection.nominated) transport.start().catch(() => {});
    else setTimeout(answer, retry);
  }
}

/**
 * The library would ask the browser to greet a second time, to prove that its address is its own. The search for a way
 * has proved that, so the question is answered here and a round trip saved. This reaches into the library, which is why
 * package.json names one version of it.
 */
function greetOnce(encryption: Encryption): void {
  const handle = encryption.onHandleHandshakes;
  encryption.onHandleHandshakes = async (messages) => {
    const greeting = messages.find(({ msg_type }) => msg_type === clientHello);
    if (!greeting) return handle(messages);
    // A repetition that was late on its way; the library would begin anew.
    if (encryption.connected) return;
    if (encryption.dtls.flight < answering) {
      const asked = unheard(encryption, () => handle([greeting]));
      // Without a cookie it was no greeting of a browser; that one is still to come.
      if (!encryption.dtls.cookie) return asked.catch(() => {});
      countFromZero(encryption.dtls);
    }
    // Both sides sign what was really said: the cookie is there only while the library looks for it.
    const said = greeting.fragment;
    greeting.fragment = withCookie(said, encryption.dtls.cookie!);
    const answered = handle([greeting]);
    greeting.fragment = said;
    return answered;
  };
}

/** What is sent at once stays here. */
function unheard<T>({ transport }: Encryption, speak: () => T): T {
  const { socket } = transport;
  const { send } = socket;
  socket.send = async () => {};
  try {
    return speak();
  } finally {
    socket.send = send;
  }
}

/** The library's first answer has number 1, after the question that was never sent. */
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
