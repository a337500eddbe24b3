import type { LiveVideoView } from '../../media/video_view.tsx';

/**
 * The picture of a live before there is a page for it, all over the screen. It goes when the page shows the same; the
 * function given back removes it earlier. `onShown` runs once it can be seen.
 */
export function showEarlyPicture({ stream, cover }: LiveVideoView, onShown: () => void): () => void {
  const video = document.createElement('video');
  video.className = 'early-picture';
  video.toggleAttribute('data-cover', cover);
  video.muted = true;
  video.playsInline = true;
  video.srcObject = stream ?? null;
  // Only its removal interrupts it.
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
    // The other one is painted in the next frame.
    if (target !== video && (target as HTMLVideoElement).srcObject === stream) requestAnimationFrame(remove);
  };
  document.addEventListener('loadeddata', follow, { capture: true, signal: removed.signal });
  return remove;
}
