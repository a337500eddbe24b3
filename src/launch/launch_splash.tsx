import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useTr } from '../i18n/locale.ts';
import { useSelect } from '../toolkit/use_select.ts';
import { type LaunchFilm, poster, removeFirstCover, VideoFilm } from './film_player.ts';
import styles from './launch_splash.module.css';
import { LaunchSequence } from './launch_timing.ts';

interface OrvikLaunchGateProps {
  /** The session is restored. From then on, the app renders behind the splash. */
  ready: boolean;
  children: ReactNode;
}

/**
 * Shows the launch film over the app. If the session is restored before the film is loaded, the app appears without it.
 */
export function OrvikLaunchGate({ ready, children }: OrvikLaunchGateProps) {
  const [film] = useState(() => window.orvikFilm && new VideoFilm(window.orvikFilm));
  const [isCovered] = useState(() => !ready || film?.isHere);
  useLayoutEffect(() => {
    if (!isCovered) film?.release();
  }, [film, isCovered]);
  return isCovered ? (
    <CoveredApp film={film} ready={ready}>
      {children}
    </CoveredApp>
  ) : (
    <div className={styles.app}>{children}</div>
  );
}

/** Covers the app until the film has ended and the session is restored. */
function CoveredApp({ film, ready, children }: OrvikLaunchGateProps & { film: LaunchFilm | undefined }) {
  const [sequence] = useState(() => new LaunchSequence());
  const isFinished = useSelect(sequence, (sequence) => sequence.isFinished);
  const isGone = useSelect(sequence, (sequence) => sequence.isGone);
  useEffect(() => {
    sequence.begin(film);
    return () => sequence.dispose();
  }, [sequence, film]);
  useEffect(() => {
    sequence.ready = ready;
  }, [sequence, ready]);
  return (
    <>
      {/* Hidden from screen readers, but not `inert`: a field with autofocus already receives what the user types. */}
      <div className={styles.app} aria-hidden={!isFinished || undefined}>
        {(ready || isFinished) && children}
      </div>
      {!isGone && <OrvikLaunchSplash sequence={sequence} film={film} />}
    </>
  );
}

function OrvikLaunchSplash({ sequence, film }: { sequence: LaunchSequence; film: LaunchFilm | undefined }) {
  const tr = useTr();
  const isWaiting = useSelect(sequence, (sequence) => sequence.isComplete && !sequence.isFinished);
  const isLeaving = useSelect(sequence, (sequence) => sequence.isFinished);
  const [isPosterBroken, setPosterBroken] = useState(false);
  useEffect(() => {
    const skip = () => sequence.skip();
    // Waits for `click`. If `pointerdown` ended the film, the rest of the tap would hit the page below.
    addEventListener('click', skip);
    addEventListener('keydown', skip);
    return () => {
      removeEventListener('click', skip);
      removeEventListener('keydown', skip);
    };
  }, [sequence]);
  return (
    <div className={`launch ${styles.splash}`} data-leaving={isLeaving || undefined} data-testid="launch-splash">
      <p role="status" className={styles.announcement}>
        {tr('Orvik Live. Preparando sua conexão.')}
      </p>
      {film && <FilmView film={film} />}
      {!film && isWaiting && !isPosterBroken && (
        <img className="launch-picture" src={poster} alt="" onError={() => setPosterBroken(true)} />
      )}
    </div>
  );
}

/** Takes over the film from index.html, also while it isn't loaded yet, so that the poster stays visible. */
function FilmView({ film }: { film: LaunchFilm }) {
  const frame = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    frame.current!.replaceChildren(film.element);
    removeFirstCover();
  }, [film]);
  return <div ref={frame} className={styles.film} aria-hidden />;
}
