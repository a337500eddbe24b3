import { connectionFailure } from '../../../data/api_failure.ts';
import type { LiveMediaConfig } from '../../media_config.ts';
import { VendorLiveTransport } from '../vendor_live_transport.ts';
import { AgoraChannel } from './agora_channel.ts';

/** The number of open lives, and the Agora app that all of them must belong to. */
const open = { appId: '', count: 0 };

/** A live over Agora. During a battle, the opponent's live is received with a second transport. */
export class AgoraMediaTransport extends VendorLiveTransport<number> {
  protected readonly client: AgoraChannel;
  private isCounted = false;

  constructor(sdk?: unknown) {
    super();
    this.client = new AgoraChannel(this.events, sdk);
  }

  protected get host(): number {
    const { values, hostIdentity } = this.config;
    if (typeof values.hostUid === 'number') return Math.trunc(values.hostUid);
    return /^\d+$/.test(hostIdentity) ? Number(hostIdentity) : 0;
  }

  protected override async join(config: LiveMediaConfig): Promise<void> {
    const { appId, uid, publisher } = config;
    if (appId === '' || uid === 0 || (!publisher && this.host === 0)) {
      throw connectionFailure('Esta transmissão está indisponível no momento.');
    }
    if (open.count > 0 && open.appId !== appId) {
      throw connectionFailure('Não foi possível conectar este PK. Tente novamente.');
    }
    open.appId = appId;
    open.count++;
    this.isCounted = true;
    await super.join(config).catch(({ code, name }) => {
      throw /NETWORK|GATEWAY|^WS_|TIMEOUT|TimeoutError/.test(String(code ?? name))
        ? connectionFailure('Não foi possível conectar à live. Tente novamente.')
        : connectionFailure('Esta transmissão está indisponível no momento.');
    });
  }

  override async close(): Promise<void> {
    if (this.isCounted) open.count--;
    this.isCounted = false;
    await super.close();
  }
}
