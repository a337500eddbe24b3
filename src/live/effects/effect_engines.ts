import { type JsonMap, jsonList, jsonMap, jsonText } from '../../data/json.ts';
import { deviceChannel } from '../../device/device_channel.ts';

export interface EffectChoice {
  readonly id: string;
  readonly name: string;
  readonly category: string | undefined;
  /** What the engine needs to be given, if anything. */
  readonly file: string;
}

/** An engine for effects, and what it offers. "open" is our own. */
export interface EffectProvider {
  readonly provider: 'open' | 'deepar';
  readonly effects: readonly EffectChoice[];
  /** Where its files lie on the back-end. */
  readonly assetBase: string;
}

const effectId = /^[a-z][a-z0-9_-]{0,49}$/;

export function effectIdAllowed({ effects }: Pick<EffectProvider, 'effects'>, id: string): boolean {
  return effectId.test(id) && effects.some((effect) => effect.id === id);
}

/** Those that can be used, each once. One without a way to take its effects off again can't. */
export function availableEffectProviders(catalog: JsonMap): EffectProvider[] {
  const entries = Array.isArray(catalog.availableProviders) ? catalog.availableProviders : [catalog];
  const usable = new Map<string, EffectProvider>();
  for (const entry of entries.map(jsonMap)) {
    const { provider, enabled, ready } = entry;
    if ((provider !== 'open' && provider !== 'deepar') || enabled !== true || ready !== true) continue;
    const effects = jsonList(entry.effects).map(jsonMap).map(readEffect);
    if (usable.has(provider) || !effectIdAllowed({ effects }, 'none')) continue;
    usable.set(provider, { provider, effects, assetBase: jsonText(entry.assetBase) ?? '' });
  }
  return [...usable.values()];
}

function readEffect({ id, name, category, file }: JsonMap): EffectChoice {
  return {
    id: jsonText(id) ?? '',
    name: jsonText(name) ?? '',
    category: jsonText(category),
    file: jsonText(file) ?? '',
  };
}

/** The one in use before, else the one that the back-end prefers; when that can't be used, the first that can. */
export function chooseEffectProvider(
  providers: readonly EffectProvider[],
  wanted: string | undefined,
): EffectProvider | undefined {
  return providers.find(({ provider }) => provider === wanted) ?? providers[0];
}

const packageName = /^[A-Za-z][A-Za-z0-9_-]*(?:\.[A-Za-z0-9_-]+)+$/;

/** Tells the back-end which app asks: licences of engines belong to one. */
export async function effectApplicationQuery(): Promise<string> {
  const name = await deviceChannel('orvik/access_device')
    .invoke('packageName', {}, 2_000)
    .catch(() => undefined);
  const isName = typeof name === 'string' && name.length <= 200 && packageName.test(name);
  return isName ? `&appId=${encodeURIComponent(name)}` : '';
}
