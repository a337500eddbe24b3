import { pickFiles } from './file_picker.ts';

/** One image from the device; nothing when the person turns away. Has to be called in a tap. */
export async function pickPhoto(): Promise<File | undefined> {
  const [photo] = await pickFiles('image/*');
  return photo;
}
