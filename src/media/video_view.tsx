import VolumeOff from '@mui/icons-material/VolumeOffRounded';
import { type SyntheticEvent, useEffect, useRef, useState } from 'react';
import { useTr } from '../i18n/locale.ts';
import { livePlayer } from './live_players.ts';
import styles from './video_view.module.css';

const soundTimeout = 1_500;

export interface LiveVideoView {
  readonly stream: MediaStream | undefined;
  /** Fills the area and crops the picture, instead of fitting it inside. */
  readonly cover: boolean;
  readonly mirror: boolean;
  /** For the user's own picture, whose sound would echo. */
  readonly muted: boolean;
  /** The camera is off. Hides the last frame. */
  readonly soundOnly?: boolean;
}

interface VideoViewProps {
  view: LiveVideoView;
  /**
   * Called instead of showing the button “Ativar som”. For pages with several videos, which show one button for all of
   * them.
   */
  onSoundBlocked?: (isBlocked: boolean) => void;
}

/**
 * Plays a stream with its sound and fills its container. The video is transparent until its first frame, and while only
 * sound comes. If the browser refuses sound before the first touch, the video starts muted, and any touch or key on the
 * page unmutes it.
 */
export function VideoView({ view, onSoundBlocked }: VideoViewProps) {
  const video = useRef<HTMLVideoElement>(null);
  /** Plays the sound without the video until its first frame. */
  const playSoundAlone = useRef<() => Promise<boolean>>(null);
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
    // `play` rejects when a new stream or unmounting interrupts it.
    const play = () => element.play().catch(() => {});
    const addSound = () => {
      clearTimeout(patience);
      if (muted || !element.muted || signal.aborted) return;
      element.muted = false;
      element.play().catch(async (error: DOMException) => {
        if (error.name !== 'NotAllowedError' || signal.aborted) return;
        element.muted = true;
        void play();
        const isHeard = await playSound(stream, signal);
        if (signal.aborted) return;
        // In low power mode, iPhones refuse even a muted video, until the page plays sound or is touched.
        if (isHeard) void play();
        else setSoundBlocked(true);
      });
    };
    // Starts muted, because opening the audio device blocks the page and would delay the first frame. If no frame
    // comes, the sound starts after `soundTimeout`, in a player of its own, because Chromium keeps a video silent until
    // its first frame.
    element.muted = true;
    const waiting = new AbortController();
    playSoundAlone.current = () => playSound(stream, waiting.signal);
    const patience = setTimeout(async () => {
      const isHeard = muted || (await playSound(stream, waiting.signal));
      if (waiting.signal.aborted) return;
      // The sound also lets iPhones in low power mode play the video.
      if (isHeard) void play();
      else addSound();
    }, soundTimeout);
    const stopWaiting = () => waiting.abort();
    signal.addEventListener('abort', stopWaiting);
    element.addEventListener('loadeddata', stopWaiting, { signal });
    element.addEventListener('loadeddata', addSound, { signal });
    resumeOnReturn(element, signal);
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
    let isStarting = false;
    const unblock = async () => {
      const element = video.current;
      if (!element || isStarting) return;
      if (element.readyState < HTMLMediaElement.HAVE_CURRENT_DATA) {
        isStarting = true;
        if (await playSoundAlone.current?.()) setSoundBlocked(false);
        else isStarting = false;
        return;
      }
      element.muted = false;
      element.play().then(
        () => setSoundBlocked(false),
        () => {
          // The browser may still refuse sound, because not every key counts as a user gesture.
          element.muted = true;
          element.play().catch(() => {});
        },
      );
    };
    // Screen readers send only `click`.
    for (const event of ['pointerup', 'keydown', 'click']) {
      addEventListener(event, unblock, { capture: true, signal: touched.signal });
    }
    return () => touched.abort();
  }, [soundBlocked]);

  return (
    <>
      {/* biome-ignore lint/a11y/useMediaCaption: a live has no captions */}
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
        onCanPlay={showPicture}
      />
      {/* Needs no `onClick`, because any touch on the page unmutes. */}
      {soundBlocked && !onSoundBlocked && <TapForSound />}
    </>
  );
}

/** Plays the sound of a muted video until `signal` is aborted. Returns false if the browser refuses that too. */
async function playSound(stream: MediaStream, signal: AbortSignal): Promise<boolean> {
  const player = livePlayer();
  const stop = () => {
    // After a refusal, the player may belong to another live by now.
    if (player.srcObject !== stream) return;
    player.pause();
    player.srcObject = null;
  };
  player.srcObject = stream;
  signal.addEventListener('abort', stop);
  resumeOnReturn(player, signal);
  try {
    await player.play();
    return true;
  } catch {
    stop();
    return false;
  }
}

/**
 * Browsers sometimes pause the players of hidden pages, and iPhones pause them during phone calls. If the phone call was
 * in a banner over the page, viewers' pages only learn from a touch that the user is back.
 */
function resumeOnReturn(player: HTMLMediaElement, signal: AbortSignal): void {
  const { srcObject } = player;
  const resume = () => {
    // The player may belong to another live by now.
    const isOurs = player.srcObject === srcObject;
    if (isOurs && player.paused && document.visibilityState === 'visible') player.play().catch(() => {});
  };
  document.addEventListener('visibilitychange', resume, { signal });
  for (const type of ['pointerup', 'phonecallend']) addEventListener(type, resume, { signal });
}

/**
 * A stream with only sound also has data, but no size. The size arrives when the camera is switched on, sometimes before
 * the first frame, and changes when the phone is turned.
 */
function showPicture({ currentTarget: video }: SyntheticEvent<HTMLVideoElement>): void {
  if (video.videoWidth > 0 && video.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA) video.dataset.showing = '';
  video.toggleAttribute('data-upright', video.videoHeight > video.videoWidth);
}

/** The button over a muted video. With `inRow`, it stands among other messages instead. */
export function TapForSound({ onClick, inRow }: { onClick?: () => void; inRow?: boolean }) {
  const tr = useTr();
  return (
    <button type="button" className={styles.sound} data-in-row={inRow || undefined} onClick={onClick}>
      <VolumeOff style={{ fontSize: '1.25rem' }} />
      {tr('Ativar som')}
    </button>
  );
}
