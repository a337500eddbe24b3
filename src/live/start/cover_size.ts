import { maxCoverSize } from '../../../contract/request_limits.ts';
import { base64 } from '../../data/base64.ts';
import { tr } from '../../i18n/locale.ts';
import { profileImageMime } from '../../people/photo/photo_header.ts';

/** The cover as it is sent to the back-end. */
export interface LiveCoverImage {
  readonly mimeType: string;
  readonly dataBase64: string;
}

export const coverTooLarge = () => tr('Escolha uma imagem de até 3 MB.');
const maxWidth = 1280;
const maxHeight = 720;

/**
 * Prepares the cover of a game live for sending, scaled down to at most 1280 × 720. JPEGs are always encoded again,
 * which also removes the location from their metadata. Returns undefined if the result is too large, and rejects if the
 * file can't be read.
 */
export async function readCover(file: Blob): Promise<LiveCoverImage | undefined> {
  const picture = await createImageBitmap(file);
  try {
    const scale = Math.min(1, maxWidth / picture.width, maxHeight / picture.height);
    // Detected from the first bytes, because file names and MIME types are often wrong.
    const type = profileImageMime(new Uint8Array(await file.slice(0, 12).arrayBuffer()));
    const keeps = scale === 1 && type !== undefined && type !== 'image/jpeg';
    const cover = keeps ? file : await drawJpeg(picture, scale);
    if (cover.size > maxCoverSize) return undefined;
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
  // JPEG has no transparency, and transparent areas would turn black without a background.
  context.fillStyle = '#fff';
  context.fillRect(0, 0, width, height);
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, width, height);
  return canvas.convertToBlob({ type: 'image/jpeg', quality: 0.85 });
}
