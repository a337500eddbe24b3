/*
 * Draws a ring around its children that swells with one user's audio level. A change of level only
 * sets a target; a frame loop then moves an envelope towards it and writes two CSS variables
 * straight to the ring's element. The loop runs while there is a target or a remainder to fade
 * out, and the cleanup ends both the loop and the subscription. With reduced motion, the envelope
 * jumps to the target and nothing pulses.
 */
import { type ReactNode, useEffect, useRef } from 'react';
import { onAnimationFrame } from '../../../toolkit/animation_loop.ts';
import { prefersReducedMotion } from '../../../toolkit/media_queries.ts';
import type { AudioRoomMedia } from '../audio_room_media.ts';
import styles from './voice_ring.module.css';

/** Levels below this are breathing and noise. */
const speaking = 0.035;
/**
 * The range above `speaking` that is mapped to 0–1. A level of 0.135 gives √(0.1 / 0.4) = 0.5, and
 * from 0.435 on the target stays 1. The root lifts quiet voices.
 */
const fullVoice = 0.4;
/**
 * Half a pulse in milliseconds: `breath` goes from 0 to 1 in 360 ms and is back at 0 after 720 ms.
 */
const pulseTime = 360;
/**
 * Milliseconds to cover about 95% of the way to the target, since 1 − e⁻³ ≈ 0.95. The ring rises
 * faster than it falls, so short pauses between words don't make it flicker.
 */
const rising = 90;
const falling = 260;

export const isSpeaking = (level: number): boolean => Number.isFinite(level) && level > speaking;

interface VoiceRingProps {
  levels: AudioRoomMedia['levels'];
  userId: string;
  /** While the microphone is off, the ring is hidden, even if a level is measured. */
  enabled: boolean;
  children: ReactNode;
}

/**
 * A ring that grows with the user's voice. Levels change several times a second, so it is animated without React
 * renders.
 */
export function VoiceRing({ levels, userId, enabled, children }: VoiceRingProps) {
  const ring = useRef<HTMLSpanElement>(null);
  useEffect(() => {
    let target = 0;
    let envelope = 0;
    let time = 0;
    let stop: (() => void) | undefined;
    const paint = (swell: number) => {
      ring.current?.style.setProperty('--voice', envelope.toFixed(3));
      ring.current?.style.setProperty('--swell', swell.toFixed(3));
    };
    const tick = (milliseconds: number) => {
      time += milliseconds;
      // The exponential makes the result independent of the frame rate: two steps of 8 ms move the
      // envelope as far as one of 16 ms.
      envelope += (target - envelope) * (1 - Math.exp((-3 * milliseconds) / (target > envelope ? rising : falling)));
      // The decay only approaches zero. Without this cut the loop would go on long after the ring
      // has visibly vanished.
      if (target === 0 && envelope < 0.01) envelope = 0;
      const breath = 0.5 - 0.5 * Math.cos((Math.PI * time) / pulseTime);
      paint(envelope * (0.3 + 0.7 * breath));
      if (target > 0 || envelope > 0) return;
      stop?.();
      stop = undefined;
    };
    const follow = () => {
      const level = enabled ? (levels.value.get(userId) ?? 0) : 0;
      target = isSpeaking(level) ? Math.sqrt(Math.min((level - speaking) / fullVoice, 1)) : 0;
      if (prefersReducedMotion()) {
        envelope = target;
        paint(0);
      } else if (target > 0 || envelope > 0) {
        // `??=` keeps a running loop. Levels arrive many times during one loop, and a second one
        // would advance the time twice per frame.
        stop ??= onAnimationFrame(tick);
      }
    };
    follow();
    const unsubscribe = levels.subscribe(follow);
    return () => {
      unsubscribe();
      stop?.();
    };
  }, [levels, userId, enabled]);
  return (
    <span className={styles.place} data-testid={`audio-speaking-${userId}`}>
      <span ref={ring} className={styles.ring} />
      {children}
    </span>
  );
}
