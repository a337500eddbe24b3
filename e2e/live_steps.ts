/*
 * Steps and checks for lives that journeys share. The steps work the page as a user would, while
 * the checks for picture, sound and hearts run inside the browser and measure the media itself.
 * Those checks are repeated until they succeed or Playwright's timeout ends them, so a single
 * failed look does no harm.
 */
import type { Page } from 'playwright-core';

/** Starts a camera live from the page that offers the kinds of lives. */
export async function goLive(page: Page, title: string): Promise<void> {
  await page.getByRole('button', { name: /^Câmera/ }).click();
  await page.getByLabel('Título da transmissão').fill(title);
  await page.getByRole('button', { name: 'Começar minha live' }).click();
  await page.getByRole('button', { name: 'Encerrar transmissão' }).first().waitFor();
}

export async function say(page: Page, text: string): Promise<void> {
  const field = page.locator('textarea[data-live-chat]');
  await field.fill(text);
  await field.press('Enter');
}

/** The visible chat lines without names, oldest first. */
export async function chatLines(page: Page): Promise<string[]> {
  // The text is in the last `bdi` of a row, after any others. A row without one yields an empty
  // string, so the number of lines stays right.
  return page
    .locator('li[data-type=chat]')
    .evaluateAll((rows) => rows.map((row) => [...row.querySelectorAll('bdi')].at(-1)?.textContent ?? ''));
}

/** Waits until new video frames arrive. The player's time alone could advance without any. */
export async function pictureMoves(page: Page): Promise<void> {
  await page.waitForFunction(async () => {
    const video = document.querySelector('video');
    if (!video || video.paused || video.videoWidth === 0) return false;
    const frames = () => video.getVideoPlaybackQuality().totalVideoFrames;
    const before = frames();
    await new Promise((resolve) => setTimeout(resolve, 300));
    // At least three new frames must arrive within the 300 ms: with 40 before, 42 isn't enough and
    // 43 is.
    return frames() > before + 2;
  });
}

/** Waits until the video plays audible sound. */
export async function soundIsHeard(page: Page): Promise<void> {
  await page.waitForFunction(async () => {
    const video = document.querySelector('video');
    const track = (video?.srcObject as MediaStream | null)?.getAudioTracks()[0];
    if (!video || video.muted || video.paused || !track) return false;
    const context = new window.MeasuringContext();
    try {
      const analyser = context.createAnalyser();
      context.createMediaStreamSource(new MediaStream([track])).connect(analyser);
      const wave = new Float32Array(analyser.fftSize);
      // The analyser starts out with silence and needs this time to receive samples of the track.
      await new Promise((resolve) => setTimeout(resolve, 300));
      analyser.getFloatTimeDomainData(wave);
      return wave.some((value) => Math.abs(value) > 0.001);
    } finally {
      // Every attempt opens a context of its own. Without closing it, also after an early return
      // or an error, repeated attempts would pile up contexts, which browsers limit.
      await context.close();
    }
  });
}

/** Waits until a canvas shows red hearts over the green video. */
export async function heartsRise(page: Page): Promise<void> {
  await page.waitForFunction(() => {
    const copy = new OffscreenCanvas(60, 110).getContext('2d', { willReadFrequently: true })!;
    return [...document.querySelectorAll('canvas')].some((canvas) => {
      // `drawImage` throws for a canvas without width or height.
      if (canvas.width === 0 || canvas.height === 0) return false;
      // The copy is reused for all canvases. Without clearing it, a transparent canvas would still
      // show the hearts of the one before.
      copy.reset();
      copy.drawImage(canvas, 0, 0, 60, 110);
      const { data } = copy.getImageData(0, 0, 60, 110);
      // The data holds four bytes per pixel, so every fourth index is a red value and the next one
      // its green. Red 200 with green 60 counts as a heart, but white with 255 in both doesn't,
      // nor does the green video.
      return data.some((red, index) => index % 4 === 0 && red > 150 && data[index + 1]! < 120);
    });
  });
}
