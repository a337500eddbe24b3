import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { maxCoverSize } from '../../../contract/request_limits.ts';
import { settle } from '../../testing/fake_live.ts';
import { MediaLive } from '../../testing/media_live.ts';
import { PageNavigator } from '../../toolkit/navigator.tsx';
import { GamePreparation, suggestGames } from './game_preparation.ts';

let live: MediaLive;
let preparation: GamePreparation;

beforeEach(() => {
  live = new MediaLive();
  live.host('mobile_screen');
  const navigator = new PageNavigator({ generate: (name) => ({ name, render: () => null }) });
  preparation = new GamePreparation(live.controller, navigator, navigator.top);
});
afterEach(() => {
  preparation.dispose();
  live.close();
  vi.restoreAllMocks();
});

async function image(width: number, height: number, type: string): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')!.fillRect(0, 0, width, height);
  return canvas.convertToBlob({ type });
}

test('covers are scaled down and sent with their real type', async () => {
  for (const [width, height, type, sentAs, sentSize] of [
    [2560, 1440, 'image/png', 'image/jpeg', '1280x720'],
    [1000, 2000, 'image/jpeg', 'image/jpeg', '360x720'],
    [640, 360, 'image/png', 'image/png', '640x360'],
    [640, 360, 'image/webp', 'image/webp', '640x360'],
  ] as const) {
    await preparation.pickCover(() => image(width, height, type));
    const { mimeType, dataBase64 } = preparation.cover!;
    const sent = await createImageBitmap(await (await fetch(`data:${mimeType};base64,${dataBase64}`)).blob());
    expect([mimeType, `${sent.width}x${sent.height}`]).toEqual([sentAs, sentSize]);
  }
});

test('a cover that is too large or not an image keeps the old one, and only one picker opens at a time', async () => {
  const small = await image(10, 10, 'image/png');
  const padded = (size: number) => async () => new Blob([small, new Uint8Array(size - small.size)]);
  await preparation.pickCover(padded(maxCoverSize));
  const { cover } = preparation;
  expect(cover).toMatchObject({ mimeType: 'image/png' });
  await preparation.pickCover(padded(maxCoverSize + 1));
  expect(preparation).toMatchObject({ cover, coverError: 'Escolha uma imagem de até 3 MB.' });
  await preparation.pickCover(async () => new Blob(['texto']));
  expect(preparation).toMatchObject({ cover, coverError: 'Não foi possível abrir a imagem. Tente novamente.' });

  const open = vi.fn(async () => undefined);
  await Promise.all([preparation.pickCover(open), preparation.pickCover(open)]);
  expect(open).toHaveBeenCalledOnce();
  expect(preparation).toMatchObject({ cover, coverError: undefined, pickingCover: false });
});

test("the browser's choice of a screen opens within the tap itself, and only for a complete form", async () => {
  const share = vi.spyOn(navigator.mediaDevices, 'getDisplayMedia').mockRejectedValue(new DOMException('', 'Abort'));
  preparation.editTitle(' ab ');
  preparation.editGame(' x ');
  await preparation.start();
  expect(preparation.problems).toEqual({
    title: 'Escreva um título com pelo menos 3 caracteres.',
    game: 'Informe o jogo ou assunto da live.',
  });
  expect(share).not.toHaveBeenCalled();

  preparation.editTitle('Noite de jogo');
  preparation.editGame('Xadrez');
  const started = preparation.start();
  expect(share).toHaveBeenCalledOnce();
  await started;
  await settle();
  expect(preparation).toMatchObject({ title: 'Noite de jogo', game: 'Xadrez', problems: {} });
  expect(live.controller.statusMessage).toBe('Não foi possível compartilhar sua tela. Tente novamente.');
});

test('suggests up to six games by any part of their name', () => {
  const games = ['Fifa', 'Free Fire', 'Minecraft'];
  expect(suggestGames(games, 'FI')).toEqual(['Fifa', 'Free Fire']);
  expect(suggestGames(games, '')).toEqual(games);
  expect(suggestGames([...games, ...games, ...games], 'i')).toHaveLength(6);
});
