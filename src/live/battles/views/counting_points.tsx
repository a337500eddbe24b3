import { useEffect, useRef } from 'react';
import { useTr } from '../../../i18n/locale.ts';
import { diamondLabel } from '../../../widgets/money.ts';
import { useAnimatedValue } from './use_animated_value.ts';

const countingTime = 480;

/** Points that count up to a new value. */
export function CountingPoints({ value }: { value: bigint }) {
  const number = useRef<HTMLSpanElement>(null);
  useAnimatedValue(value, countingTime, countBetween, (now) => {
    number.current!.textContent = diamondLabel(now);
  });
  const tr = useTr();
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when the language changes, which groups digits differently
  useEffect(() => {
    number.current!.textContent = diamondLabel(value);
  }, [tr]);
  // Its text is set by `useAnimatedValue`, without React renders.
  return <span ref={number} />;
}

/** Points are `bigint`, because they can exceed what numbers hold exactly. */
function countBetween(from: bigint, to: bigint, part: number): bigint {
  return from + ((to - from) * BigInt(Math.round(part * 1_000_000))) / 1_000_000n;
}
