import type { Page } from 'playwright-core';

/** The network of one browser. Create it before the connections that it should cut, including media. */
export class Network {
  private constructor(private readonly set: (offline: boolean) => Promise<unknown>) {}

  static async of(page: Page): Promise<Network> {
    const browser = await page.context().newCDPSession(page);
    const network = new Network((offline) =>
      browser.send('Network.emulateNetworkConditions', {
        offline,
        latency: 0,
        downloadThroughput: 1e9,
        uploadThroughput: 1e9,
        packetLoss: offline ? 100 : 0,
      }),
    );
    await network.mend();
    return network;
  }

  async cut(): Promise<void> {
    await this.set(true);
  }

  async mend(): Promise<void> {
    await this.set(false);
  }
}
