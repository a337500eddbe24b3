import { connectionFailure } from '../../data/api_failure.ts';
import { type JsonMap, jsonList, jsonMap } from '../../data/json.ts';
import { AudioRoomCapture } from '../../media/audio_room/audio_room_capture.ts';
import type { AudioRoomTransport, SpeakingLevels } from '../../media/audio_room/audio_room_transport.ts';
import { createAudioRoomTransport } from '../../media/audio_room/choose_transport.ts';
import { playsMusic } from '../../media/audio_room/music_output.ts';
import { LiveMediaConfig } from '../../media/media_config.ts';
import { LiveMediaSession } from '../../media/media_session.ts';
import { ValueNotifier } from '../../toolkit/notifier.ts';
import { logFailure } from '../../toolkit/step_log.ts';
import type { JoinedRoom, LiveController, StillCurrent } from '../room/live_controller.ts';
import type { RoomMedia } from '../room/room_media.ts';
import { AudioRoomMusicController } from './music/music_player.ts';
import type { RoomSeats } from './room_seats.ts';

const noOutput: SpeakingLevels = new Map();

/** The media of an audio room: the user's microphone, the connection to the speakers, and the host's music. */
export class AudioRoomMedia {
  /** How loud each speaker is. */
  readonly levels = new ValueNotifier<SpeakingLevels>(noOutput);
  readonly music: AudioRoomMusicController;
  /** Replaced in tests. */
  createTransport = createAudioRoomTransport;
  private capture: AudioRoomCapture | undefined;
  private transport: AudioRoomTransport | undefined;

  constructor(
    private readonly controller: LiveController,
    private readonly media: RoomMedia,
    private readonly seats: RoomSeats,
  ) {
    this.music = new AudioRoomMusicController(controller.api, () => controller.room?.id ?? '');
  }

  /** Opens the host's microphone before the room is created. `drop` releases it. */
  async prepareHost(): Promise<void> {
    this.capture = this.newCapture();
    await this.capture.prepare();
  }

  private newCapture(): AudioRoomCapture {
    const capture = new AudioRoomCapture(this.controller.api.base);
    capture.onMicrophoneLost = () => this.seats.microphoneLost();
    return capture;
  }

  /**
   * Connects to the room. Resolves to false when the join is stale by then, or when it failed and the room already
   * shows why. Rejects when the microphone can't be opened, or when a guest on a seat can't be connected.
   */
  async connect({ roomId, peerId, response, isCurrent }: JoinedRoom, config: LiveMediaConfig): Promise<boolean> {
    const { controller, media } = this;
    const capture = config.publisher ? await this.openCapture(isCurrent) : undefined;
    if (!isCurrent()) return false;

    const lives = `/lives/${encodeURIComponent(roomId)}`;
    const transport = await this.createTransport(config.provider, capture, {
      iceServers: jsonList(response.iceServers) as RTCIceServer[],
      exchange: async (sdp) => {
        const body = { peerId, description: { type: 'offer', sdp } };
        const description = jsonMap((await controller.api.request('POST', `${lives}/media`, { body })).description);
        if (description.type !== 'answer' || typeof description.sdp !== 'string') throw new Error('audio answer');
        return description.sdp;
      },
    });
    if (!isCurrent()) {
      void transport.close();
      return false;
    }
    const session = new LiveMediaSession(
      config,
      transport,
      () => controller.serverNow,
      async () => {
        const next = await controller.api.request('POST', `${lives}/media/token`, { body: { peerId } });
        return new LiveMediaConfig(jsonMap(next.media));
      },
    );
    this.transport = transport;
    transport.levels.subscribe(() => {
      this.levels.value = transport.levels.value;
    });
    await media.runSession(session, {
      camera: false,
      microphone: media.microphoneEnabled,
      sound: media.sound.choice,
    });
    if (!isCurrent()) return false;
    if (controller.phase === 'failed' || session.state === 'failed' || session.state === 'closed') {
      if (controller.isHosting || !config.publisher) return false;
      const told = controller.statusMessage ?? session.message;
      throw connectionFailure(told ?? 'Não foi possível entrar na sala. Tente novamente.');
    }
    if (controller.isHosting && config.publisher) await this.bindMusic(transport, capture);
    return true;
  }

  private async openCapture(isCurrent: StillCurrent): Promise<AudioRoomCapture | undefined> {
    if (!this.capture || this.capture.isClosed) this.capture = this.newCapture();
    const { capture } = this;
    if (!this.controller.isHosting) capture.leaveSeat = () => this.seats.leaveSeat();
    await capture.prepare();
    if (isCurrent()) return capture;
    capture.close();
    return undefined;
  }

  /** The host's music is mixed into the captured voice, or played by the vendor's SDK if that has the microphone. */
  private async bindMusic(transport: AudioRoomTransport, capture: AudioRoomCapture | undefined): Promise<void> {
    await this.music.bind(playsMusic(transport) ? transport : capture);
    await this.music.setMicrophone(this.media.microphoneEnabled);
    void this.music.loadCatalog();
  }

  /** Switches the microphone. Resolves to whether the connection is still the same afterwards. */
  async switchVoice(on: boolean): Promise<boolean> {
    const { controller, music, transport } = this;
    if (controller.isHosting) await music.setMicrophone(on);
    // Without a music output, the transport switches the microphone. That includes a host whose music isn't bound yet.
    if (!music.output) await transport?.setMicrophone(on);
    return controller.isOpen && transport === this.transport;
  }

  updateSpeakers(speakers: readonly JsonMap[]): void {
    this.transport?.updateSpeakers(speakers);
  }

  /** Releases everything that belongs to a connection. */
  async drop(): Promise<void> {
    const { capture } = this;
    this.capture = undefined;
    this.transport = undefined;
    this.levels.value = noOutput;
    capture?.close();
    await this.music.bind(undefined).catch(logFailure('music: not stopped on leaving'));
  }
}
