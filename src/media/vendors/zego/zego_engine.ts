import { ZegoExpressEngine } from 'zego-express-engine-webrtc';
import { connectionFailure } from '../../../data/api_failure.ts';
import type { LiveMediaConfig } from '../../media_config.ts';

/** ZEGO's scenario for lives with an audience. */
const broadcast = 8;

// By default, the engine writes every step to the console and uploads its log.
ZegoExpressEngine.presetLogConfig({ logLevel: 'error', remoteLogLevel: 'disable' });

/**
 * Shares ZEGO's engine, because a page can have only one. It is created for the first room and destroyed after the
 * last. Two lives can use it together if the back-end allows several rooms. An audio room needs it alone.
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
      // Otherwise the engine opens dialogs in ZEGO's test environment.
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
