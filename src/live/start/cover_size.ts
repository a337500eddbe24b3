import { base64 } from '../../data/base64.ts';
import { tr } from '../../i18n/locale.ts';
import { profileImageMime } from '../../people/photo/photo_header.ts';

/** The image of a game live as it travels. */
export interface LiveCoverImage {
  readonly mimeType: string;
  readonly dataBase64: string;
}

export const largestCover = 3 * 1024 * 1024;
export const coverTooLarge = () => tr('Escolha uma imagem de até 3 MB.');
const widest = 1280;
const highest = 720;

/**
 * The cover of a live as it travels: at most 1280 by 720. Photos are always drawn anew, which also takes out where they
 * were taken. Nothing when the image stays too large; fails when it can't be read.
 */
export async function readCover(file: Blob): Promise<LiveCoverImage | undefined> {
  const picture = await createImageBitmap(file);
  try {
    const scale = Math.min(1, widest / picture.width, highest / picture.height);
    // By the first bytes: names and types of files are often wrong.
    const type = profileImageMime(new Uint8Array(await file.slice(0, 12).arrayBuffer()));
    const keeps = scale === 1 && type !== undefined && type !== 'image/jpeg';
    const cover = keeps ? file : await drawJpeg(picture, scale);
    if (cover.size > largestCover) return undefined;
    return { mimeType: keeps ? type : 'image/jpeg', dataBase64: await base64(cover) };
  } finally {
    picture.close();
  }
}

function drawJpeg(picture: ImageBitmap, scale: number): Promise<Blob> {
  const width = Math.max(1, Math.round(picture.width * scale));
  const height = Math.max(1, Math.round(picture.height * scale));
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d')!;
  // JPEG knows no transparency: without a ground it would turn black.
  context.fillStyle = '#fff';
  context.fillRect(0, 0, width, height);
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, width, height);
  return canvas.convertToBlob({ type: 'image/jpeg', quality: 0.85 });
}
