import VolumeOff from '@mui/icons-material/VolumeOffRounded';
import { type SyntheticEvent, useEffect, useRef, useState } from 'react';
import { useTr } from '../i18n/locale.ts';
import styles from './video_view.module.css';

const soundPatience = 1_500;

/** What a `VideoView` shows. */
export interface LiveVideoView {
  readonly stream: MediaStream | undefined;
  /** Fill the area and crop, instead of fitting inside. */
  readonly cover: boolean;
  readonly mirror: boolean;
  /** The own picture: nobody wants to hear himself. */
  readonly muted: boolean;
  /** The camera was switched off; its last moment must not stand still. */
  readonly soundOnly?: boolean;
}

interface VideoViewProps {
  view: LiveVideoView;
  /** Whoever shows several pictures puts one button over all of them: a touch brings all sounds. */
  onSoundBlocked?: (isBlocked: boolean) => void;
}

/**
 * A live picture with its sound, filling the box that it stands in. It appears with its first frame: until then, and
 * while only sound comes, one sees what lies behind it. Where the browser refuses sound before the first touch, it
 * starts silent and any touch or key on the page brings the sound.
 */
export function VideoView({ view, onSoundBlocked }: VideoViewProps) {
  const video = useRef<HTMLVideoElement>(null);
  const [soundBlocked, setSoundBlocked] = useState(false);
  const { stream, muted } = view;

  useEffect(() => {
    const element = video.current!;
    element.srcObject = stream ?? null;
    setSoundBlocked(false);
    if (!stream) {
      delete element.dataset.showing;
      return;
    }
    const ended = new AbortController();
    const { signal } = ended;
    // Interrupted by a newer stream or by leaving: nothing to tell.
    const play = () => element.play().catch(() => {});
    const addSound = () => {
      clearTimeout(patience);
      if (muted || !element.muted || signal.aborted) return;
      element.muted = false;
      element.play().catch((error: DOMException) => {
        if (error.name !== 'NotAllowedError' || signal.aborted) return;
        element.muted = true;
        setSoundBlocked(true);
        void play();
      });
    };
    // Opening the loudspeaker holds the page up, so that the picture comes first; a sound without one comes anyway.
    element.muted = true;
    element.addEventListener('loadeddata', addSound, { signal });
    const patience = setTimeout(addSound, soundPatience);
    // Browsers stop videos of hidden pages now and then.
    const resume = () => document.visibilityState === 'visible' && element.paused && play();
    document.addEventListener('visibilitychange', resume, { signal });
    void play();
    return () => {
      ended.abort();
      clearTimeout(patience);
      element.srcObject = null;
    };
  }, [stream, muted]);

  useEffect(() => {
    if (!soundBlocked || !onSoundBlocked) return;
    onSoundBlocked(true);
    return () => onSoundBlocked(false);
  }, [soundBlocked, onSoundBlocked]);

  useEffect(() => {
    if (!soundBlocked) return;
    const touched = new AbortController();
    const unblock = () => {
      const element = video.current;
      if (!element) return;
      element.muted = false;
      element.play().then(
        () => setSoundBlocked(false),
        () => {
          // Not every key counts as a touch for the browser.
          element.muted = true;
          element.play().catch(() => {});
        },
      );
    };
    // A screen reader presses the button with a click alone.
    for (const event of ['pointerup', 'keydown', 'click']) {
      addEventListener(event, unblock, { capture: true, signal: touched.signal });
    }
    return () => touched.abort();
  }, [soundBlocked]);

  return (
    <>
      {/* biome-ignore lint/a11y/useMediaCaption: nobody writes captions for a live */}
      <video
        ref={video}
        className={styles.video}
        data-cover={view.cover || undefined}
        data-mirror={view.mirror || undefined}
        data-sound-only={view.soundOnly || undefined}
        playsInline
        disablePictureInPicture
        onLoadedData={showPicture}
        onResize={showPicture}
      />
      {/* The touch itself brings the sound, here as anywhere on the page. */}
      {soundBlocked && !onSoundBlocked && <TapForSound />}
    </>
  );
}

/** Sound alone has data, too, but no size. A camera that comes later brings it, and one that is turned another one. */
function showPicture({ currentTarget: video }: SyntheticEvent<HTMLVideoElement>): void {
  if (video.videoWidth > 0 && video.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA) video.dataset.showing = '';
  video.toggleAttribute('data-upright', video.videoHeight > video.videoWidth);
}

/** Lies over a picture that nobody hears; `inRow` among other notices, where there is no picture. */
export function TapForSound({ onClick, inRow }: { onClick?: () => void; inRow?: boolean }) {
  const tr = useTr();
  return (
    <button type="button" className={styles.sound} data-in-row={inRow || undefined} onClick={onClick}>
      <VolumeOff style={{ fontSize: '1.25rem' }} />
      {tr('Ativar som')}
    </button>
  );
}
