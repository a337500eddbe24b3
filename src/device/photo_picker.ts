import { pickFiles } from './file_picker.ts';

/** Lets the user pick an image. Resolves with undefined when the user cancels. Call it in a click handler. */
export async function pickPhoto(): Promise<File | undefined> {
  const [photo] = await pickFiles('image/*');
  return photo;
}
