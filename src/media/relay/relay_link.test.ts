import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ApiFailure, connectionFailure } from '../../data/api_failure.ts';
import { loseConnection, PageRelay } from '../../testing/page_relay.ts';
import { type ExchangeOffer, RelayLink } from './relay_link.ts';

let relay: PageRelay;
let link: RelayLink;

beforeEach(async () => {
  relay = new PageRelay();
  const camera = await navigator.mediaDevices.getUserMedia({ audio: true, video: true });
  for (const track of camera.getTracks()) relay.incoming.addTrack(track);
  link = new RelayLink();
});

afterEach(() => {
  link.close();
  relay.close();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const connect = async (exchange: ExchangeOffer = (sdp) => relay.answer(sdp)) => {
  await link.open([], exchange);
  await vi.waitFor(() => expect(link.state).toBe('connected'), 10_000);
};

test('replaces a lost connection as soon as the back-end can be reached', async () => {
  const exchange = vi.fn<ExchangeOffer>((sdp) => relay.answer(sdp));
  await connect(exchange);
  const states: string[] = [];
  link.subscribe(() => states.push(link.state));
  const before = link.stream;
  exchange.mockRejectedValueOnce(connectionFailure('Sem conexão.'));
  loseConnection(link.peer!.connection);
  await vi.waitFor(() => expect(link.state).toBe('connected'), 8_000);
  expect(states[0]).toBe('interrupted');
  expect(exchange).toHaveBeenCalledTimes(3);
  expect(link.stream).not.toBe(before);
});

test.each([
  ['comes back', () => dispatchEvent(new Event('online'))],
  [
    'changes from Wi-Fi to mobile data',
    (connection: EventTarget) => {
      // Only a change of speed.
      connection.dispatchEvent(new Event('change'));
      Object.assign(connection, { type: 'cellular' }).dispatchEvent(new Event('change'));
    },
  ],
])('replaces the connection when the network %s, before the browser reports it as lost', async (_, change) => {
  const network = Object.assign(new EventTarget(), { type: 'wifi' });
  vi.spyOn(navigator as Navigator & { connection: unknown }, 'connection', 'get').mockReturnValue(network);
  link = new RelayLink();
  const exchange = vi.fn<ExchangeOffer>((sdp) => relay.answer(sdp));
  await connect(exchange);
  const before = link.peer;
  const states: string[] = [];
  link.subscribe(() => states.push(link.state));
  change(network);
  await vi.waitFor(() => expect(link.peer).not.toBe(before), 5_000);
  await vi.waitFor(() => expect(link.peer!.connection.connectionState).toBe('connected'), 5_000);
  expect(exchange).toHaveBeenCalledTimes(2);
  // A message that is gone at once would only flicker.
  expect(states).not.toContain('interrupted');
});

test('a new network that blocks UDP shows as an interruption, until media can pass again', async () => {
  let isBlocked = false;
  // With the candidates of one side, the other could still be reached.
  const block = (sdp: string) => (isBlocked ? sdp.replace(/^a=candidate:.*\r\n/gm, '') : sdp);
  await connect(async (sdp) => block(await relay.answer(block(sdp))));
  isBlocked = true;
  dispatchEvent(new Event('online'));
  await vi.waitFor(() => expect(link.state).toBe('interrupted'), 5_000);
  isBlocked = false;
  dispatchEvent(new Event('online'));
  await vi.waitFor(() => expect(link.state).toBe('connected'), 8_000);
}, 20_000);

test('stops reconnecting when the relay doesn’t know the peer any more', async () => {
  const exchange = vi.fn<ExchangeOffer>((sdp) => relay.answer(sdp));
  await connect(exchange);
  exchange.mockRejectedValue(new ApiFailure('Entre novamente.', 'LIVE_PEER_EXPIRED', 404));
  loseConnection(link.peer!.connection);
  await vi.waitFor(() => expect(link.state).toBe('failed'), 10_000);
  // The browser may still report changes of the old connection.
  loseConnection(link.peer!.connection);
  expect(link.state).toBe('failed');
  expect(exchange).toHaveBeenCalledTimes(2);
});

test('a connection that receives nothing any more counts as interrupted', async () => {
  await connect();
  const settlesOn = (state: string) =>
    vi.waitFor(
      async () => {
        await link.checkFlow();
        expect(link.state).toBe(state);
      },
      { timeout: 8_000, interval: 300 },
    );
  await vi.waitFor(async () => expect(await link.peer!.receivedBytes()).toBeGreaterThan(0), 10_000);
  await link.checkFlow();
  const senders = relay.connections[0]!.getSenders();
  const tracks = senders.map((sender) => sender.track);
  await Promise.all(senders.map((sender) => sender.replaceTrack(null)));
  await settlesOn('interrupted');
  await Promise.all(senders.map((sender, i) => sender.replaceTrack(tracks[i]!)));
  await settlesOn('connected');
}, 20_000);

test('a short interruption ends within a second after data comes again', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  await connect();
  const received = vi.spyOn(link.peer!, 'receivedBytes').mockResolvedValue(1_000);
  await vi.advanceTimersByTimeAsync(6_000);
  expect(link.state).toBe('interrupted');
  received.mockResolvedValue(2_000);
  await vi.advanceTimersByTimeAsync(1_000);
  expect(link.state).toBe('connected');
});

test('a viewer who joins while the host is away sees the interruption after a few seconds', async () => {
  await connect();
  vi.spyOn(link.peer!, 'receivedBytes').mockResolvedValue(0);
  await link.checkFlow();
  expect(link.state).toBe('connected');
  await link.checkFlow();
  expect(link.state).toBe('interrupted');
});

test('leaves no connection open when it is closed during a request', async () => {
  const made: RTCPeerConnection[] = [];
  const opened = link.open([], async (sdp) => {
    made.push(link.peer!.connection);
    link.close();
    return relay.answer(sdp);
  });
  await opened;
  expect(made.map((connection) => connection.signalingState)).toEqual(['closed']);
});
