import { type JsonMap, jsonList, jsonMap, jsonText } from '../../data/json.ts';
import { deviceChannel } from '../../device/device_channel.ts';

export interface EffectChoice {
  readonly id: string;
  readonly name: string;
  readonly category: string | undefined;
  /** The name of the file that the engine needs, or an empty text. */
  readonly file: string;
}

/** An engine and its effects. "open" is our own engine. */
export interface EffectProvider {
  readonly provider: 'open' | 'deepar';
  readonly effects: readonly EffectChoice[];
  /** The address of its files on the back-end. */
  readonly assetBase: string;
}

const effectId = /^[a-z][a-z0-9_-]{0,49}$/;

export function effectIdAllowed({ effects }: Pick<EffectProvider, 'effects'>, id: string): boolean {
  return effectId.test(id) && effects.some((effect) => effect.id === id);
}

/** Returns the usable engines without duplicates. An engine must offer the effect "none", which removes the others. */
export function availableEffectProviders(catalog: JsonMap): EffectProvider[] {
  const entries = Array.isArray(catalog.availableProviders) ? catalog.availableProviders : [catalog];
  const usable = new Map<string, EffectProvider>();
  for (const entry of entries.map(jsonMap)) {
    const { provider, enabled, ready } = entry;
    if ((provider !== 'open' && provider !== 'deepar') || enabled !== true || ready !== true) continue;
    if (provider === 'open' && !canDrawEffects()) continue;
    const effects = jsonList(entry.effects).map(jsonMap).map(readEffect);
    if (usable.has(provider) || !effectIdAllowed({ effects }, 'none')) continue;
    usable.set(provider, { provider, effects, assetBase: jsonText(entry.assetBase) ?? '' });
  }
  return [...usable.values()];
}

/** Whether this browser has what our own engine needs. Firefox on Android has no `VideoFrame`, for example. */
export function canDrawEffects(): boolean {
  return typeof VideoFrame === 'function' && typeof OffscreenCanvas === 'function';
}

function readEffect({ id, name, category, file }: JsonMap): EffectChoice {
  return {
    id: jsonText(id) ?? '',
    name: jsonText(name) ?? '',
    category: jsonText(category),
    file: jsonText(file) ?? '',
  };
}

/** Returns the wanted engine, or the first one if that isn't available. */
export function chooseEffectProvider(
  providers: readonly EffectProvider[],
  wanted: string | undefined,
): EffectProvider | undefined {
  return providers.find(({ provider }) => provider === wanted) ?? providers[0];
}

const packageName = /^[A-Za-z][A-Za-z0-9_-]*(?:\.[A-Za-z0-9_-]+)+$/;

/**
 * The address of the list of engines and effects. The platform "android" means native apps and browsers alike. The
 * app's package name is sent because an engine's licence is valid for one app.
 */
export async function effectCatalogPath(): Promise<string> {
  const name = await deviceChannel('orvik/access_device')
    .invoke('packageName', {}, 2_000)
    .catch(() => undefined);
  const isName = typeof name === 'string' && name.length <= 200 && packageName.test(name);
  const query = new URLSearchParams({ platform: 'android', ...(isName && { appId: name }) });
  return `/live-effects?${query}`;
}
