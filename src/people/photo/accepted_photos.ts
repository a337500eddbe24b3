import { base64 } from '../../data/base64.ts';
import { type PhotoType, photoRefusal, profileImageDimensions, profileImageMime } from './photo_header.ts';
import { decodePhoto } from './photo_work.ts';

/** An encoded photo. */
export interface ProfileImage {
  bytes: Uint8Array<ArrayBuffer>;
  mimeType: PhotoType;
}

const maxFileSize = 12 * 1024 * 1024;
const maxPixels = 50_000_000;
/** Enough pixels for a crop at full zoom. More would only use memory. */
const maxSide = 2048;

/** Reads a chosen file. Rejects with a message for the user if it can't become a profile photo. */
export async function readProfileImage(file: Blob): Promise<ProfileImage> {
  if (file.size > maxFileSize) throw photoRefusal('Escolha uma foto de até 12 MB.');
  const bytes = new Uint8Array(await file.arrayBuffer());
  const mimeType = profileImageMime(bytes);
  if (!mimeType) throw photoRefusal('Escolha uma foto em JPG, PNG ou WebP.');
  checkedDimensions(bytes);
  return { bytes, mimeType };
}

/** Decodes the photo upright, with at most 2048 pixels on the longer side. The caller must close the bitmap. */
export async function decodeProfileCropImage({ bytes, mimeType }: ProfileImage): Promise<ImageBitmap> {
  const { width, height, orientation } = checkedDimensions(bytes);
  const scale = Math.min(1, maxSide / Math.max(width, height));
  return decodePhoto({
    bytes,
    type: mimeType,
    width: Math.max(1, Math.round(width * scale)),
    height: Math.max(1, Math.round(height * scale)),
    orientation,
  });
}

export async function profileImageDataUrl({ bytes, mimeType }: ProfileImage): Promise<string> {
  return `data:${mimeType};base64,${await base64(new Blob([bytes]))}`;
}

function checkedDimensions(bytes: Uint8Array) {
  const dimensions = profileImageDimensions(bytes);
  if (dimensions.width * dimensions.height > maxPixels) {
    throw photoRefusal('Esta foto tem resolução muito alta. Escolha uma imagem de até 50 megapixels.');
  }
  return dimensions;
}
