interface SharedLink {
  title: string;
  url: string;
}

/** Whether the device has a share sheet. */
export function canShareLinks(): boolean {
  return 'share' in navigator;
}

/**
 * Opens the share sheet. Resolves with false when the user cancels, and rejects when the browser refuses. Call it in a
 * click handler.
 */
export async function shareLink(link: SharedLink): Promise<boolean> {
  try {
    await navigator.share(link);
    return true;
  } catch (error) {
    if (error instanceof DOMException && error.name === 'AbortError') return false;
    throw error;
  }
}
