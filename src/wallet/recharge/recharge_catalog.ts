import { type JsonMap, jsonList, jsonMap, jsonText } from '../../data/json.ts';
import { RechargePackage } from './recharge_package.ts';

export interface RechargeMarket {
  /** "*" means every country. */
  readonly country: string;
  readonly currency: string;
}

const storeMethods = new Map([
  ['android', 'google_play'],
  ['ios', 'app_store'],
]);

/** The packages and payment methods for one channel and market. */
export class RechargeCatalog {
  readonly packages: readonly RechargePackage[];
  readonly markets: readonly RechargeMarket[];
  /** Recharges can be simulated without money. */
  readonly simulationEnabled: boolean;
  /** The response lists no payment methods: there is a single one without a name. */
  readonly isPlain: boolean;
  readonly paymentMethods: readonly string[];
  /** The gateways' own names for their payment methods, and their environments: "sandbox" takes no money. */
  readonly labels: ReadonlyMap<string, string>;
  readonly environments: ReadonlyMap<string, string>;

  constructor(response: JsonMap, channel: string) {
    const storeMethod = storeMethods.get(channel);
    this.packages = jsonList(response.packages).map((offer) => new RechargePackage(jsonMap(offer)));
    this.markets = jsonList(response.availableMarkets).map((market) => {
      const { country, currency } = jsonMap(market);
      return { country: jsonText(country) ?? '', currency: jsonText(currency) ?? '' };
    });
    this.simulationEnabled = response.simulationEnabled === true && (!storeMethod || response.localSimulation === true);
    this.isPlain =
      !storeMethod &&
      !('paymentMethods' in response) &&
      this.packages.every(({ offer }) => !('paymentOptions' in offer));

    const simulated = jsonList(this.simulationEnabled ? response.paymentMethods : []).filter(
      (name) => typeof name === 'string' && !name.includes(':') && (!storeMethod || name === storeMethod),
    ) as string[];
    const gateways = jsonList(channel === 'web' ? response.gateways : [])
      .map(jsonMap)
      .filter(({ enabled }) => enabled !== false)
      .map(({ gateway, method, label, environment }) => ({
        key: `${jsonText(gateway) ?? ''}:${jsonText(method) ?? ''}`,
        label: jsonText(label) ?? '',
        environment: jsonText(environment) ?? '',
      }));
    this.paymentMethods = [...new Set([...simulated, ...gateways.map(({ key }) => key)])];
    this.labels = new Map(gateways.map(({ key, label }) => [key, label]));
    this.environments = new Map(gateways.map(({ key, environment }) => [key, environment]));
  }
}
