import { connectionFailure } from '../../data/api_failure.ts';
import { withTimeout } from '../../device/timeout.ts';
import type { EffectProvider } from './effect_engines.ts';

const downloadTimeout = 15_000;
const maxFileSize = 20 * 1024 * 1024;
const fileName = /^\w[\w.-]*\.deepar$/;

/** Downloads the file that an engine needs for an effect. */
export async function fetchEffectFile({ assetBase, effects }: EffectProvider, id: string, apiBase: string) {
  const name = effects.find((effect) => effect.id === id)?.file ?? '';
  if (!fileName.test(name) || name.includes('..')) throw connectionFailure('Arquivo inválido.');
  const address = new URL(assetBase + name, new URL(apiBase, location.href));
  const request = new AbortController();
  try {
    const options = { credentials: 'omit', redirect: 'manual', signal: request.signal } as const;
    const { body, status } = await withTimeout(fetch(address, options), downloadTimeout);
    if (status !== 200 || !body) throw connectionFailure('Efeito indisponível.');
    const chunks: BlobPart[] = [];
    let length = 0;
    const reader = body.getReader();
    const next = () => withTimeout(reader.read(), downloadTimeout);
    for (let chunk = await next(); !chunk.done; chunk = await next()) {
      length += chunk.value.length;
      if (length > maxFileSize) throw connectionFailure('Efeito muito grande.');
      chunks.push(chunk.value);
    }
    return new Blob(chunks);
  } finally {
    request.abort();
  }
}
