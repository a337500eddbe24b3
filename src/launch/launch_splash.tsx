import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useTr } from '../i18n/locale.ts';
import { prefersStillness } from '../toolkit/screen_settings.ts';
import { useSelect } from '../toolkit/use_select.ts';
import type { LaunchFilm } from './launch_film.ts';
import { filmDeadline, LaunchSequence } from './launch_sequence.ts';
import styles from './launch_splash.module.css';

interface OrvikLaunchGateProps {
  /** The session is known. From then on the app is built under the splash, out of reach until that goes. */
  ready: boolean;
  children: ReactNode;
}

/** The film opens the app. Who loads a page again or follows a link to a live is on the way to something else. */
function wantsFilm(): boolean {
  const [arrival] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  return !prefersStillness() && arrival?.type === 'navigate' && !location.pathname.startsWith('/live/');
}

/** Covers the app until it may be seen. Where there is nothing to wait for, it is seen at once. */
export function OrvikLaunchGate({ ready, children }: OrvikLaunchGateProps) {
  const [isCovered] = useState(() => !ready || (wantsFilm() && performance.now() < filmDeadline));
  return isCovered ? <CoveredApp ready={ready}>{children}</CoveredApp> : <div className={styles.app}>{children}</div>;
}

/** Covers the app with the launch film until both the film and the session are ready to go on. */
function CoveredApp({ ready, children }: OrvikLaunchGateProps) {
  const [sequence] = useState(() => new LaunchSequence());
  const isFinished = useSelect(sequence, (sequence) => sequence.isFinished);
  const isGone = useSelect(sequence, (sequence) => sequence.isGone);
  useEffect(() => {
    sequence.begin(wantsFilm());
    return () => sequence.dispose();
  }, [sequence]);
  useEffect(() => {
    sequence.ready = ready;
  }, [sequence, ready]);
  return (
    <>
      <div className={styles.app} inert={!isFinished}>
        {(ready || isFinished) && children}
      </div>
      {!isGone && <OrvikLaunchSplash sequence={sequence} />}
    </>
  );
}

function OrvikLaunchSplash({ sequence }: { sequence: LaunchSequence }) {
  const tr = useTr();
  const film = useSelect(sequence, (sequence) => sequence.film);
  const showPoster = useSelect(sequence, (sequence) => sequence.isComplete && !sequence.isFinished && !sequence.film);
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
    <div className={styles.splash} data-leaving={isLeaving || undefined} data-testid="launch-splash">
      <p role="status" className={styles.announcement}>
        {tr('Orvik Live. Preparando sua conexão.')}
      </p>
      {film && <FilmView film={film} />}
      {showPoster && !isPosterBroken && (
        <img
          className={styles.picture}
          src="/assets/orvik/launch-orbit-poster.jpg"
          alt=""
          onError={() => setPosterBroken(true)}
        />
      )}
    </div>
  );
}

function FilmView({ film }: { film: LaunchFilm }) {
  const frame = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => frame.current!.replaceChildren(film.element), [film]);
  return <div ref={frame} className={styles.picture} aria-hidden />;
}
