import { type ReactNode, useId } from 'react';

const shield = '20,1 32,5 39,16 36,31 20,39 4,31 1,16 8,5';
const crown = '15,6 13,2 18,4 20,0 22,4 27,2 25,6';
const wide = { strokeWidth: 1.5, strokeLinecap: 'round', fill: 'none' } as const;

/** The icon of a plan: a clock for a day, a calendar for longer ones, with a crown for the longest. */
export function PlanInsignia({ id, className }: { id: string; className?: string }) {
  const name = useId();
  const line = { stroke: `url(#${name}-line)`, strokeWidth: 1.3, fill: 'none' };
  return (
    <svg viewBox="0 0 40 40" className={className} aria-hidden>
      <defs>
        <linearGradient id={`${name}-fill`} gradientUnits="userSpaceOnUse" x1="0" y1="0" x2="40" y2="40">
          <stop offset="0" stopColor="currentColor" stopOpacity="0.26" />
          <stop offset="1" stopColor="currentColor" stopOpacity="0.04" />
        </linearGradient>
        <linearGradient id={`${name}-line`} gradientUnits="userSpaceOnUse" x1="0" y1="0" x2="40" y2="0">
          <stop offset="0" stopColor="currentColor" />
          <stop offset="0.35" style={{ stopColor: 'light-dark(currentColor, #fff2d4)' }} />
          <stop offset="1" stopColor="currentColor" stopOpacity="0.5" />
        </linearGradient>
      </defs>
      <polygon points={shield} fill={`url(#${name}-fill)`} />
      <polygon points={shield} {...line} />
      {id === 'daily' ? <Clock circle={<circle cx="20" cy="20" r="12" {...line} />} /> : null}
      {id === 'daily' ? null : (
        <Calendar
          days={id === 'weekly' ? 7 : 9}
          sheet={<rect x="9" y="10" width="22" height="23" rx="4" {...line} />}
        />
      )}
      {id === 'monthly' && <polygon points={crown} fill="currentColor" />}
    </svg>
  );
}

function Clock({ circle }: { circle: ReactNode }) {
  return (
    <g stroke="currentColor" {...wide}>
      {circle}
      {Array.from({ length: 12 }, (_, hour) => {
        const [x, y] = [Math.sin((hour * Math.PI) / 6), -Math.cos((hour * Math.PI) / 6)];
        return <line key={hour} x1={20 + 10 * x} y1={20 + 10 * y} x2={20 + 11 * x} y2={20 + 11 * y} />;
      })}
      <path d="M20 12V20L26 23" />
      <circle cx="20" cy="20" r="1.5" fill="currentColor" stroke="none" />
    </g>
  );
}

function Calendar({ days, sheet }: { days: number; sheet: ReactNode }) {
  return (
    <g stroke="currentColor" {...wide}>
      {sheet}
      <path d="M9 17H31M14 7V13M26 7V13" />
      {Array.from({ length: days }, (_, day) => (
        <circle
          key={day}
          cx={14 + 6 * (day % 3)}
          cy={21 + 4 * Math.floor(day / 3)}
          r={day === days - 1 ? 1.4 : 1}
          fill="currentColor"
          stroke="none"
        />
      ))}
    </g>
  );
}
