import { connectionFailure } from '../../data/api_failure.ts';
import { logFailure, logStep } from '../../toolkit/step_log.ts';
import { gameSoundLimits, musicLimits, smallUploadLimits, uploadLimits } from '../quality.ts';

/** Every browser decodes these, and most phones do so in hardware. Newer codecs heat up the host's phone. */
const lightCodecs = /\/(vp8|h264|rtx|red|ulpfec|flexfec-03)$/i;

const gatheringTimeout = 12_000;
/**
 * How long to wait for further candidates, in milliseconds. The relay finds out our address itself, so the last ones
 * aren't needed: browsers take 100 ms for TCP candidates, and 10 seconds for a STUN server that doesn't respond.
 */
const hostCandidatesTimeout = 5;
const serverCandidatesTimeout = 500;

/** How long no frame may arrive before the picture counts as missing. Short interruptions leave the last one visible. */
const maxFreezeTime = 3_000;

interface RelayPeerEvents {
  state(state: RTCPeerConnectionState): void;
  stream(stream: MediaStream): void;
}

/**
 * One peer connection to the relay, negotiated with a single offer that contains all candidates. Sends the given
 * stream, or receives the sound and picture of a room.
 */
export class RelayPeer {
  readonly connection: RTCPeerConnection;
  private readonly closed = new AbortController();
  /** Resolves on close, because the promises of a closed connection may never settle. */
  private readonly abandoned = new Promise<void>((resolve) => {
    this.closed.signal.addEventListener('abort', () => resolve(), { once: true });
  });
  private candidates: Promise<void> | undefined;
  private frames = 0;
  private frozenSince: number | undefined;

  constructor(
    events: RelayPeerEvents,
    outgoing?: MediaStream,
    received: readonly string[] = outgoing ? [] : ['audio', 'video'],
    private readonly hasManyViewers = false,
  ) {
    // Lockdown Mode on iPhones turns WebRTC off.
    if (!('RTCPeerConnection' in window)) {
      throw connectionFailure('Este navegador não permite lives nem chamadas. Tente em outro navegador ou aparelho.');
    }
    this.connection = new RTCPeerConnection({ bundlePolicy: 'max-bundle' });
    const { signal } = this.closed;
    const changed = () => {
      const { connectionState } = this.connection;
      logStep(`relay, ${outgoing ? 'sending' : 'receiving'}: ${connectionState}`);
      events.state(connectionState);
    };
    this.connection.addEventListener('connectionstatechange', changed, { signal });
    for (const track of outgoing?.getTracks() ?? []) this.send(track, outgoing!);
    for (const kind of received) this.connection.addTransceiver(kind, { direction: 'recvonly' });
    this.connection.addEventListener('track', ({ streams: [stream] }) => stream && events.stream(stream), { signal });
  }

  private send(track: MediaStreamTrack, stream: MediaStream): void {
    if (track.kind === 'audio') {
      const limits = this.hasManyViewers ? gameSoundLimits : musicLimits;
      const sendEncodings = track.contentHint === 'music' ? [{ ...limits }] : undefined;
      this.connection.addTransceiver(track, { direction: 'sendonly', streams: [stream], sendEncodings });
      return;
    }
    const transceiver = this.connection.addTransceiver(track, {
      direction: 'sendonly',
      streams: [stream],
      // The relay gives each viewer the size that fits the connection. The smaller one must come first, because
      // browsers drop the last one when the upload is slow.
      sendEncodings: this.hasManyViewers
        ? [
            { rid: 'low', ...smallUploadLimits },
            { rid: 'high', ...uploadLimits },
          ]
        : [{ ...uploadLimits }],
    });
    // Uses the receiver's capabilities instead of the sender's: browsers refuse variants of H264 that they can send,
    // but not receive.
    const codecs = RTCRtpReceiver.getCapabilities('video')?.codecs.filter(({ mimeType }) => lightCodecs.test(mimeType));
    if (codecs?.length) transceiver.setCodecPreferences(codecs);
  }

  /** Creates the offer and gathers candidates before the ICE servers are known. Most rooms need none. */
  prepare(): Promise<void> {
    const described = () => this.connection.setLocalDescription().then(() => this.gathered(false));
    this.candidates ??= Promise.race([described(), this.abandoned]);
    return this.candidates;
  }

  /** Returns the offer with its candidates. */
  async offer(iceServers: RTCIceServer[]): Promise<string> {
    await this.prepare();
    if (iceServers.length > 0) {
      this.connection.setConfiguration({ bundlePolicy: 'max-bundle', iceServers });
      await this.connection.setLocalDescription(await this.connection.createOffer({ iceRestart: true }));
      await this.gathered(true);
    }
    const sdp = this.connection.localDescription?.sdp;
    if (!sdp) throw connectionFailure('Não foi possível preparar o vídeo.');
    return sdp;
  }

  async accept(sdp: string): Promise<void> {
    const hasOneSize = this.hasManyViewers && !/^a=simulcast:recv .*;/m.test(sdp);
    if (hasOneSize) await this.enlargeFirstSize().catch(logFailure('relay: picture not enlarged'));
    await this.connection.setRemoteDescription({ type: 'answer', sdp });
  }

  /**
   * If the browser or the relay supports only one size, the browser keeps the first encoding, which is the small one.
   * Called before the encoder starts, because Chromium may keep its first resolution for long.
   */
  private async enlargeFirstSize(): Promise<void> {
    const sender = this.connection.getSenders().find(({ track }) => track?.kind === 'video');
    const parameters = sender?.getParameters();
    if (!parameters?.encodings[0]) return;
    Object.assign(parameters.encodings[0], uploadLimits);
    await sender!.setParameters(parameters);
  }

  /** Sends another camera or microphone instead of the current one. */
  async replaceTrack(track: MediaStreamTrack): Promise<void> {
    const transceiver = this.connection.getTransceivers().find((one) => one.receiver.track.kind === track.kind);
    await transceiver?.sender.replaceTrack(track);
  }

  async receivedBytes(): Promise<number> {
    let bytes = 0;
    for (const report of (await this.connection.getStats()).values()) {
      if (report.type === 'inbound-rtp') bytes += report.bytesReceived;
    }
    return bytes;
  }

  /**
   * Whether the video has stopped, because the user's or the host's connection is interrupted or too slow for it. Its last
   * frame is old then, and the host may have switched the camera off since. Call it regularly. A camera that is off and a
   * still screen send a frame at least every second.
   */
  async lacksPicture(): Promise<boolean> {
    let [frames, hasVideo] = [0, false];
    for (const report of (await this.connection.getStats()).values()) {
      if (report.type !== 'inbound-rtp' || report.kind !== 'video') continue;
      frames += report.framesDecoded ?? 0;
      hasVideo ||= report.packetsReceived > 0;
    }
    const now = performance.now();
    if (frames !== this.frames) this.frozenSince = undefined;
    // Browsers may stop decoding while the page is hidden.
    else if (hasVideo && !document.hidden) this.frozenSince ??= now;
    this.frames = frames;
    return this.frozenSince !== undefined && now - this.frozenSince >= maxFreezeTime;
  }

  close(): void {
    this.closed.abort();
    for (const { track } of this.connection.getReceivers()) track.stop();
    this.connection.close();
  }

  /**
   * Waits for candidates. `again`: this is the second search, which at first still shows the state `complete` of the
   * first one.
   */
  private gathered(again: boolean): Promise<void> {
    const { connection } = this;
    if (this.closed.signal.aborted) return Promise.resolve();
    const finished = new AbortController();
    const { signal } = finished;
    return new Promise<void>((resolve, reject) => {
      const limit = setTimeout(() => reject(new DOMException('No candidates', 'TimeoutError')), gatheringTimeout);
      let patience: ReturnType<typeof setTimeout> | undefined;
      signal.addEventListener('abort', () => {
        clearTimeout(limit);
        clearTimeout(patience);
      });
      const look = () => {
        const found = /^a=candidate:\S+ \d+ udp /im.test(connection.localDescription?.sdp ?? '');
        if (connection.iceGatheringState === 'complete' && (found || !again)) resolve();
        else if (found) patience ??= setTimeout(resolve, again ? serverCandidatesTimeout : hostCandidatesTimeout);
      };
      connection.addEventListener('icegatheringstatechange', look, { signal });
      connection.addEventListener('icecandidate', look, { signal });
      this.closed.signal.addEventListener('abort', () => resolve(), { signal });
      look();
    }).finally(() => finished.abort());
  }
}
