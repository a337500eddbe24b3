// Renders the launch film and its poster.
//
//    npx tsx tools/make_launch_film.ts
import { mkdtemp, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { withDrawingPage } from './drawing_page.ts';
import { ffmpeg } from './ffmpeg.ts';
import { filmSeconds } from './launch_film_scene.ts';
import { launchSound } from './launch_film_sound.ts';

const folder = fileURLToPath(new URL('../public/assets/orvik/', import.meta.url));
const film = join(folder, 'launch-orbit.mp4');
const framesPerSecond = 60;

/**
 * 1.7 seconds at 60 frames per second make 102 frames, numbered from 0 to 101.
 */
const { frames, poster, smallPoster } = await drawFilm(Math.round(filmSeconds * framesPerSecond));
await writeFile(join(folder, 'launch-orbit-poster.jpg'), poster);
await writeFile(join(folder, 'launch-orbit-poster.webp'), smallPoster);
/**
 * Holds the sound and the log of the first pass. It is removed even if the encoding fails.
 */
const work = await mkdtemp(join(tmpdir(), 'launch-film-'));
try {
  const sound = join(work, 'sound.wav');
  await writeFile(sound, launchSound(filmSeconds));
  // VP9 and Opus, because some builds of Chromium can't play H.264 and AAC.
  const picture = '-c:v libvpx-vp9 -pix_fmt yuv420p -crf 40 -b:v 0 -deadline good -cpu-used 1 -threads 1 -g 120';
  // The filter converts the colours, and the options after it label the film accordingly. Both
  // must agree, or players would show wrong colours.
  const colours =
    '-vf scale=out_color_matrix=bt709:out_range=tv -colorspace bt709 -color_primaries bt709 -color_trc bt709';
  // Without metadata and version strings, the file depends less on the machine and the time of the
  // run. `faststart` puts the index first, so that playback can begin before the whole file has
  // loaded.
  const rest = '-c:a libopus -b:a 48k -map_metadata -1 -fflags +bitexact -flags +bitexact -movflags +faststart';
  // The input is PNG files one after the other, which carry no frame rate, so it is given here.
  const input = ['-f', 'image2pipe', '-c:v', 'png', '-framerate', `${framesPerSecond}`, '-i', '-'];
  const pictures = Buffer.concat(frames);
  // Two-pass encoding, which saves a quarter. Every start of the app loads this file.
  const look = (number: number) =>
    `${picture} ${colours} -pass ${number} -passlogfile ${join(work, 'look')}`.split(' ');
  // The first pass only writes statistics to the log, so it needs neither the sound nor an output
  // file. The second reads them and must get the same pictures and settings.
  await ffmpeg([...input, ...look(1), '-f', 'null', '-'], pictures);
  await ffmpeg([...input, '-i', sound, ...look(2), ...rest.split(' '), film], pictures);
} finally {
  await rm(work, { recursive: true });
}
console.log(`${film}: ${Math.round((await stat(film)).size / 1024)} KB`);

function drawFilm(count: number): Promise<Record<'poster' | 'smallPoster', Buffer> & { frames: Buffer[] }> {
  return withDrawingPage(async (page) => {
    const font = '/node_modules/@fontsource-variable/inter/files/inter-latin-wght-normal.woff2';
    // Must finish before the first drawing, because a canvas doesn't wait for fonts.
    await page.evaluate(async (font) => {
      const face = new FontFace('OrvikInter', `url(${font})`, { weight: '100 900' });
      document.fonts.add(await face.load());
    }, font);
    // The inner function runs in the browser and can't see the variables of this module, so it
    // gets everything as an argument. The picture comes back as Base64 text.
    const draw = async (index: number, type: string, quality?: number, scale = 1) => {
      const picture = await page.evaluate(
        async ({ seconds, path, type, quality, scale }) => {
          const { drawLaunchFrame, filmWidth, filmHeight } = await import(path);
          const canvas = document.createElement('canvas');
          canvas.width = filmWidth * scale;
          canvas.height = filmHeight * scale;
          const context = canvas.getContext('2d')!;
          context.scale(scale, scale);
          drawLaunchFrame(context, seconds);
          return canvas.toDataURL(type, quality).split(',')[1]!;
        },
        { seconds: index / framesPerSecond, path: '/tools/launch_film_scene.ts', type, quality, scale },
      );
      return Buffer.from(picture, 'base64');
    };
    // Both posters show the last frame, at 101 / 60 ≈ 1.68 seconds, when the name is complete. The
    // small one measures 360 × 640.
    const poster = await draw(count - 1, 'image/jpeg', 0.5);
    // For index.html. Slow connections load it first, and it must not delay the app.
    const smallPoster = await draw(count - 1, 'image/webp', 0.4, 0.5);
    const frames: Buffer[] = [];
    for (let index = 0; index < count; index++) frames.push(await draw(index, 'image/png'));
    return { frames, poster, smallPoster };
  });
}
