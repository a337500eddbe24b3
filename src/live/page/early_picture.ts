import type { LiveVideoView } from '../../media/video_view.tsx';

/**
 * Shows the video of a live on the whole screen before its page is there. It is removed when the page plays the same
 * stream; the returned function removes it earlier. `onShown` runs once the video is visible.
 */
export function showEarlyPicture({ stream, cover }: LiveVideoView, onShown: () => void): () => void {
  const video = document.createElement('video');
  video.className = 'early-picture';
  video.toggleAttribute('data-cover', cover);
  video.muted = true;
  video.playsInline = true;
  video.srcObject = stream ?? null;
  // `play()` rejects only when the element is removed.
  video.play().catch(() => {});
  video.requestVideoFrameCallback(() => setTimeout(onShown));
  document.body.append(video);

  const removed = new AbortController();
  const remove = () => removed.abort();
  removed.signal.addEventListener('abort', () => {
    video.remove();
    video.srcObject = null;
  });
  const follow = ({ target }: Event) => {
    // The page's video is painted in the next frame.
    if (target !== video && (target as HTMLVideoElement).srcObject === stream) requestAnimationFrame(remove);
  };
  document.addEventListener('loadeddata', follow, { capture: true, signal: removed.signal });
  return remove;
}
