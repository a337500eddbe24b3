import { ZegoExpressEngine } from 'zego-express-engine-webrtc';
import { connectionFailure } from '../../../data/api_failure.ts';
import type { LiveMediaConfig } from '../../media_config.ts';

/** The vendor's name for lives with an audience. */
const broadcast = 8;

// It would tell the console every step, and the vendor who did it.
ZegoExpressEngine.presetLogConfig({ logLevel: 'error', remoteLogLevel: 'disable' });

/**
 * ZEGO's engine, of which a page has one: it is made for the first room and taken down after the last. Two lives share it
 * where the back-end allows several rooms; an audio room has it alone.
 */
export class ZegoEngineLease {
  static readonly shared = new ZegoEngineLease((appId) => new ZegoExpressEngine(appId, '', { scenario: broadcast }));

  private engine: ZegoExpressEngine | undefined;
  private readonly users = new Set<LiveMediaConfig>();

  constructor(private readonly create: (appId: number) => ZegoExpressEngine) {}

  acquire(config: LiveMediaConfig): ZegoExpressEngine {
    if (!/^\d+$/.test(config.appId)) throw connectionFailure('Esta transmissão está indisponível no momento.');
    const others = [...this.users];
    if (others.length > 0) checkCompany(config, others);
    if (!this.engine) {
      this.engine = this.create(Number(config.appId));
      // In its test environment it would open dialogs.
      this.engine.setDebugVerbose(false);
      if (config.multiRoomEnabled) this.engine.enableMultiRoom(true);
    }
    this.users.add(config);
    return this.engine;
  }

  release(config: LiveMediaConfig): void {
    if (!this.users.delete(config) || this.users.size > 0) return;
    const { engine } = this;
    this.engine = undefined;
    engine?.destroyEngine();
  }
}

function checkCompany(config: LiveMediaConfig, others: LiveMediaConfig[]): void {
  const all = [config, ...others];
  if (all.some(({ audioOnly }) => audioOnly)) throw new Error('media engine already owned');
  if (others.some(({ appId, identity }) => appId !== config.appId || identity !== config.identity)) {
    throw connectionFailure('Não foi possível conectar este PK. Tente novamente.');
  }
  if (!all.every(({ multiRoomEnabled }) => multiRoomEnabled)) {
    throw connectionFailure('O PK está indisponível nesta transmissão.');
  }
  if (others.some(({ roomId, publisher }) => roomId === config.roomId || (publisher && config.publisher))) {
    throw connectionFailure('Esta sessão de vídeo já está conectada.');
  }
}
