import { isFinalRefusal } from '../../data/refusal.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { logFailure, logStep } from '../../toolkit/step_log.ts';
import type { MediaConnection } from '../media_transport.ts';
import { RelayPeer } from './relay_peer.ts';

/** Sends an offer to the relay and returns its answer. */
export type ExchangeOffer = (sdp: string) => Promise<string>;

/** How long an interrupted connection may take to recover before a new one is tried. */
const recoveryTimeout = 4_000;
/** Shorter after the network was back, because on a new network the old connection seldom recovers. */
const recoveryTimeoutOnNewNetwork = 2_000;
const connectTimeout = 10_000;
/** How long a new connection may take before the interruption is shown. Most take less. */
const unnoticedInterruption = 1_000;
const retryDelays = [0, 1_000, 2_000, 4_000, 8_000];
const maxConnectAttempts = 3;
const pictureCheckInterval = 1_000;
/** Only each third check looks at the flow, because shorter pauses are common. */
const flowCheck = 3;
/** How many checks may find no data at all, because the host may still be connecting. */
const maxEmptyChecks = 1;

/**
 * A room's connection to our own relay. It survives a lost network: an interrupted connection gets time to recover,
 * then a new one replaces it, for as long as the relay knows this peer.
 */
export class RelayLink extends Notifier {
  state: MediaConnection = 'connecting';
  /** What a viewer receives. */
  stream: MediaStream | undefined;
  /** The picture has stopped, because a connection is interrupted or too slow for it. */
  lacksPicture = false;

  peer: RelayPeer | undefined;
  /** A new connection that is being negotiated while the old one may still recover. */
  private successor: RelayPeer | undefined;
  private iceServers: RTCIceServer[] = [];
  private exchange: ExchangeOffer | undefined;
  private everConnected = false;
  private unconnected = 0;
  private pause = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private flowTimer: ReturnType<typeof setInterval> | undefined;
  private received = 0;
  private emptyChecks = 0;
  private readonly closing = new AbortController();
  /** Aborted when the link is closed. */
  readonly closed = this.closing.signal;

  /**
   * `seats`: the kinds of the tracks to receive beside the one that is sent, and a callback for their streams. Used by
   * audio rooms and calls, where silence doesn't mean a lost connection. Undefined for lives.
   */
  constructor(
    readonly outgoing?: MediaStream,
    private readonly seats?: { received: readonly string[]; take(stream: MediaStream): void },
  ) {
    super();
    onNetworkChange(() => this.networkChanged(), this.closed);
  }

  /** Prepares the connection and its offer while the join request is in flight. Failures are reported by `open`. */
  warmUp(): void {
    const prepare = async () => {
      this.peer ??= this.newPeer();
      await this.peer.prepare();
    };
    prepare().catch(logFailure('relay: no offer prepared'));
  }

  /** Connects for the first time. Rejects when that fails. */
  async open(iceServers: RTCIceServer[], exchange: ExchangeOffer): Promise<void> {
    this.iceServers = iceServers;
    this.exchange = exchange;
    this.peer ??= this.newPeer();
    const { peer } = this;
    const offer = await peer.offer(iceServers);
    if (peer !== this.peer) return;
    const answer = await exchange(offer);
    if (peer === this.peer) await peer.accept(answer);
  }

  /** Sends another camera or microphone instead of the current one. */
  async replaceTrack(track: MediaStreamTrack): Promise<void> {
    await Promise.all([this.peer, this.successor].map((peer) => peer?.replaceTrack(track)));
  }

  close(): void {
    this.closing.abort();
    clearTimeout(this.timer);
    clearInterval(this.flowTimer);
    this.peer?.close();
    this.dropSuccessor();
    this.peer = undefined;
    this.stream = undefined;
    this.clearListeners();
  }

  private newPeer(): RelayPeer {
    const peer: RelayPeer = new RelayPeer(
      {
        state: (state) => peer === this.peer && this.peerChanged(state),
        stream: (stream) => {
          if (peer !== this.peer) return;
          if (this.seats) return this.seats.take(stream);
          if (stream === this.stream) return;
          this.stream = stream;
          this.notify();
        },
      },
      this.outgoing,
      this.seats?.received,
      !this.seats,
    );
    return peer;
  }

  private peerChanged(state: RTCPeerConnectionState): void {
    // After a failure, events of the old connection must not start a reconnect.
    if (this.state === 'failed' && state !== 'connected') return;
    if (state === 'connected') {
      this.everConnected = true;
      this.unconnected = 0;
      this.pause = 0;
      clearTimeout(this.timer);
      this.watchFlow();
      this.setState('connected');
    } else if (state === 'disconnected' && this.everConnected) {
      this.setState('interrupted');
      this.renewIn(recoveryTimeout);
    } else if (state === 'failed' && !this.everConnected) {
      this.fail();
    } else if (state === 'failed') {
      this.setState('interrupted');
      if (!this.successor) this.connectionLost();
    }
  }

  private setState(state: MediaConnection): void {
    if (state === this.state) return;
    this.state = state;
    this.notify();
  }

  private fail(): void {
    clearTimeout(this.timer);
    clearInterval(this.flowTimer);
    this.dropSuccessor();
    this.setState('failed');
  }

  /** Doesn't wait until the browser notices that the old connection is dead, which takes six seconds. */
  private networkChanged(): void {
    if (!this.everConnected || this.state === 'failed') return;
    this.pause = 0;
    this.renewIn(recoveryTimeoutOnNewNetwork);
  }

  private renewIn(delay: number): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => void this.renew(), delay);
  }

  private nextPause(): number {
    return retryDelays[Math.min(this.pause++, retryDelays.length - 1)]!;
  }

  private connectionLost(): void {
    if (++this.unconnected > maxConnectAttempts) this.fail();
    else this.renewIn(this.nextPause());
  }

  /** Replaces the connection. Never rejects: an error starts the next attempt or sets the state `failed`. */
  private async renew(): Promise<void> {
    this.dropSuccessor();
    const successor = this.newPeer();
    this.successor = successor;
    try {
      const offer = await successor.offer(this.iceServers);
      if (successor !== this.successor) return;
      const answer = await this.exchange!(offer);
      if (successor !== this.successor) return;
      // The relay has closed the old connection in favour of this one.
      this.successor = undefined;
      this.peer?.close();
      this.peer = successor;
      setTimeout(() => this.showInterruption(successor), unnoticedInterruption);
      clearInterval(this.flowTimer);
      clearTimeout(this.timer);
      this.timer = setTimeout(() => this.connectionLost(), connectTimeout);
      await successor.accept(answer);
    } catch (error) {
      if (successor !== this.successor && successor !== this.peer) return;
      logStep('relay: not reconnected', error);
      // The old connection has recovered meanwhile.
      if (this.state === 'connected') return this.dropSuccessor();
      // The relay doesn't know this peer any more, so the user has to join again.
      if (isFinalRefusal(error)) this.fail();
      // The back-end can't be reached. Retries without a limit, because giving up would end a live.
      else this.renewIn(Math.max(this.nextPause(), 1_000));
    }
  }

  /** Nothing arrives until a new connection stands, which never happens on networks that block UDP. */
  private showInterruption(peer: RelayPeer): void {
    const isWaiting = peer === this.peer && peer.connection.connectionState !== 'connected';
    if (isWaiting && this.state === 'connected') this.setState('interrupted');
  }

  private dropSuccessor(): void {
    this.successor?.close();
    this.successor = undefined;
  }

  /**
   * Checks regularly whether data comes. A connection can stay open without any, for example when the host's device is
   * gone.
   */
  private watchFlow(): void {
    clearInterval(this.flowTimer);
    this.received = 0;
    this.emptyChecks = 0;
    if (this.outgoing || this.seats) return;
    let checks = 0;
    this.flowTimer = setInterval(() => {
      // An interruption ends with the first data.
      if (this.state === 'interrupted') checks = flowCheck - 1;
      const check = ++checks % flowCheck === 0 ? this.checkFlow() : this.checkPicture();
      check.catch(logFailure('relay: statistics not read'));
    }, pictureCheckInterval);
  }

  async checkFlow(): Promise<void> {
    const { peer } = this;
    if (peer?.connection.connectionState !== 'connected') return this.checkPicture();
    const received = await peer.receivedBytes();
    if (peer !== this.peer || peer.connection.connectionState !== 'connected') return;
    if (received === 0 && ++this.emptyChecks <= maxEmptyChecks) return;
    this.setState(received > this.received ? 'connected' : 'interrupted');
    this.received = received;
    await this.checkPicture();
  }

  private async checkPicture(): Promise<void> {
    const { peer } = this;
    const lacksPicture = (await peer?.lacksPicture()) === true;
    if (peer !== this.peer || lacksPicture === this.lacksPicture) return;
    this.lacksPicture = lacksPicture;
    this.notify();
  }
}

/**
 * Calls `run` when the device is online again, or has changed between Wi-Fi and mobile data. It may never be offline
 * during such a change. Only Chromium on phones reports it.
 */
function onNetworkChange(run: () => void, signal: AbortSignal): void {
  addEventListener('online', run, { signal });
  const connection: (EventTarget & { type?: string }) | undefined = Reflect.get(navigator, 'connection');
  let type = connection?.type;
  const onChange = () => {
    // Also fires when the speed changes.
    if (connection!.type === type) return;
    type = connection!.type;
    run();
  };
  connection?.addEventListener('change', onChange, { signal });
}
