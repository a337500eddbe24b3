import { pickPhoto } from '../../device/photo_picker.ts';
import type { PageNavigator, StackRoute } from '../../toolkit/navigator.tsx';
import { showOrvikDialog } from '../../widgets/modals.tsx';
import { decodeProfileCropImage, type ProfileImage, readProfileImage } from './accepted_photos.ts';
import { OrvikMediaPicker } from './media_picker.ts';
import { ProfilePhotoCropDialog } from './photo_crop_dialog.tsx';

/** The page that wants a photo. */
interface PhotoCaller {
  navigator: PageNavigator;
  route: StackRoute;
}

/**
 * Lets the person choose a photo from the device and frame it. Gives nothing when they turn away or when the caller is
 * no longer there; a photo that the app doesn't take fails with an `ApiFailure` that says why. Has to be called in a
 * tap, or the browser opens no gallery.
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

/** Opens the square crop of a photo; gives a PNG of 1024 by 1024, or nothing. */
export async function showProfilePhotoCrop(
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
    // On its way out it still shows the photo.
    if (dialog) await leaving(navigator, dialog);
    return cropped;
  } finally {
    decoded.close();
  }
}

function leaving(navigator: PageNavigator, route: StackRoute): Promise<void> {
  return new Promise((resolve) => {
    const check = () => {
      if (navigator.drawn.includes(route)) return;
      stop();
      resolve();
    };
    const stop = navigator.addListener(check);
    check();
  });
}
