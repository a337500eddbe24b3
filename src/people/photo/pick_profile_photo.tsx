import { pickPhoto } from '../../device/photo_picker.ts';
import type { PageNavigator, StackRoute } from '../../toolkit/navigator.tsx';
import { showOrvikDialog } from '../../widgets/modals.tsx';
import { decodeProfileCropImage, type ProfileImage, readProfileImage } from './accepted_photos.ts';
import { OrvikMediaPicker } from './media_picker.ts';
import { ProfilePhotoCropDialog } from './photo_crop_dialog.tsx';

/** The page that opens the photo picker. */
interface PhotoCaller {
  navigator: PageNavigator;
  route: StackRoute;
}

/**
 * Lets the user choose a photo from the device and crop it. Returns `undefined` if the user cancels or the page has
 * been closed. Rejects with an `ApiFailure` if the photo can't be used. Must be called in a click handler, or the
 * browser doesn't open the picker.
 */
export async function pickProfilePhoto(
  caller: PhotoCaller,
  canContinue: () => boolean,
  open: () => Promise<Blob | undefined> = pickPhoto,
): Promise<ProfileImage | undefined> {
  const file = await OrvikMediaPicker.pick(open);
  if (!file || !canContinue()) return undefined;
  const photo = await readProfileImage(file);
  return canContinue() ? showProfilePhotoCrop(caller, photo, canContinue) : undefined;
}

/** Opens the crop dialog for a photo. Returns a PNG of 1024 × 1024 pixels, or `undefined` if the user cancels. */
async function showProfilePhotoCrop(
  { navigator, route }: PhotoCaller,
  photo: ProfileImage,
  canContinue: () => boolean,
): Promise<ProfileImage | undefined> {
  const canOpen = () => canContinue() && route.isActive && route.isTop;
  if (!canOpen()) return undefined;
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  const decoded = await decodeProfileCropImage(photo);
  try {
    if (!canOpen()) return undefined;
    let dialog: StackRoute | undefined;
    const cropped = await showOrvikDialog<ProfileImage>(
      navigator,
      (shown) => {
        dialog = shown;
        return <ProfilePhotoCropDialog photo={decoded} canContinue={canContinue} />;
      },
      { dismissible: false, width: 440 },
    );
    // The dialog still shows the photo during its closing animation, so the bitmap must stay open.
    if (dialog) await leaving(navigator, dialog);
    return cropped;
  } finally {
    decoded.close();
  }
}

function leaving(navigator: PageNavigator, route: StackRoute): Promise<void> {
  return new Promise((resolve) => {
    const check = () => {
      if (navigator.renderedRoutes.includes(route)) return;
      stop();
      resolve();
    };
    const stop = navigator.subscribe(check);
    check();
  });
}
