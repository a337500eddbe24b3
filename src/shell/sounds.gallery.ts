/*
 * Registers three fixed sounds and each music track of the backend in the gallery.
 */
import { gallerySound } from '../toolkit/gallery.tsx';

for (const name of ['call-ring', 'call-waiting', 'message']) gallerySound(name, `/assets/orvik/sounds/${name}.mp3`);

const music = import.meta.glob<string>('/backend/lives/music/*.mp3', { eager: true, query: '?url', import: 'default' });
// The file name without its extension becomes the title: '/backend/lives/music/a.mp3' gives 'a'.
for (const [path, address] of Object.entries(music)) gallerySound(path.split('/').at(-1)!.replace('.mp3', ''), address);
