import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useTr } from '../i18n/locale.ts';
import { useSelect } from '../toolkit/use_select.ts';
import { type LaunchFilm, poster, removeFirstCover, VideoFilm } from './film_player.ts';
import styles from './launch_splash.module.css';
import { LaunchSequence } from './launch_timing.ts';

interface OrvikLaunchGateProps {
  /** The session is known. From then on the app is built under the splash, out of reach until that goes. */
  ready: boolean;
  children: ReactNode;
}

/** Covers the app until it may be seen. Where there is nothing to wait for, it is seen at once. */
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

/** Covers the app with the launch film until both the film and the session are ready to go on. */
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
      {/* Not inert: a field that takes the keyboard has it already, so that no letter is lost. */}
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
    // A whole tap: of one that ends the film at its begin, the rest would fall on the page below.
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

/** Also before the film is there: what index.html shows in its place goes on standing there. */
function FilmView({ film }: { film: LaunchFilm }) {
  const frame = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    frame.current!.replaceChildren(film.element);
    removeFirstCover();
  }, [film]);
  return <div ref={frame} className={styles.film} aria-hidden />;
}
