interface SharedLink {
  title: string;
  url: string;
}

/** Whether the device has a sheet for passing links on to other apps. */
export function canShareLinks(): boolean {
  return 'share' in navigator;
}

/** Opens that sheet, in a tap; false when the person thought better of it. Fails where the browser doesn't let it. */
export async function shareLink(link: SharedLink): Promise<boolean> {
  try {
    await navigator.share(link);
    return true;
  } catch (error) {
    if (error instanceof DOMException && error.name === 'AbortError') return false;
    throw error;
  }
}
