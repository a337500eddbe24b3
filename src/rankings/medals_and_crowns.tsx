import { type ReactNode, useId } from 'react';
import styles from './medals_and_crowns.module.css';

/**
 * An SVG ornament with a view box of 100 × 100. SVG follows the light or dark appearance through CSS; a canvas would
 * have to be redrawn.
 */
function Ornament({ size, className = '', children }: { size: number; className?: string; children: ReactNode }) {
  return (
    <svg className={`${styles.ornament} ${className}`} width={size} height={size} viewBox="0 0 100 100" aria-hidden>
      {children}
    </svg>
  );
}

interface GradientProps {
  id: string;
  /** CSS colours, evenly spaced unless `stops` is given. */
  colors: readonly string[];
  stops?: readonly number[];
  /** The start and end of the gradient. By default the diagonal from the top left corner. */
  box?: readonly [x1: number, y1: number, x2: number, y2: number];
}

function Gradient({ id, colors, stops, box: [x1, y1, x2, y2] = [0, 0, 100, 100] }: GradientProps) {
  return (
    <linearGradient id={id} gradientUnits="userSpaceOnUse" x1={x1} y1={y1} x2={x2} y2={y2}>
      {colors.map((color, index) => (
        <stop key={color} offset={stops?.[index] ?? index / (colors.length - 1)} style={{ stopColor: color }} />
      ))}
    </linearGradient>
  );
}

const crownColors = ['light-dark(#ffe3a0, #ffeab2)', 'light-dark(#b67d26, #dda854)', 'light-dark(#79521b, #966226)'];
const [crownLight, crownMiddle, crownDark] = crownColors as [string, string, string];

export function RankingCrown({ size }: { size: number }) {
  const id = useId();
  return (
    <Ornament size={size} className={styles.crown}>
      <Gradient id={`${id}gold`} colors={crownColors} stops={[0, 0.52, 1]} />
      <Gradient id={`${id}band`} colors={[crownDark, crownLight, crownMiddle]} box={[23, 0, 77, 0]} />
      <Gradient id={`${id}jewel`} colors={['#ecd5ff', '#9b68cd', '#603989']} box={[42, 45, 58, 69]} />
      <path
        className={styles.outline}
        d="M13 31 30 43 50 13 70 43 87 31 76 76H24Z"
        fill={`url(#${id}gold)`}
        style={{ stroke: crownLight }}
      />
      <path
        className={styles.engraving}
        d="M30 43 38 67 50 13M70 43 62 67 50 13M22 65H78"
        style={{ stroke: crownDark }}
      />
      <rect x="23" y="76" width="54" height="9" rx="2.5" fill={`url(#${id}band)`} />
      <g style={{ fill: crownLight }}>
        <circle cx="13" cy="31" r="3.8" />
        <circle cx="50" cy="13" r="3.8" />
        <circle cx="87" cy="31" r="3.8" />
      </g>
      <path d="M50 45 58 57 50 69 42 57Z" fill={`url(#${id}jewel)`} />
      <path className={styles.engraving} d="M50 45V69" stroke="#edd8ff" />
    </Ornament>
  );
}

export function RankingPrize({ size }: { size: number }) {
  const gold = useId();
  return (
    <Ornament size={size}>
      <Gradient id={gold} colors={['#ffe7a0', '#c08b31', '#82551b']} />
      <rect className={styles.box} x="18" y="44" width="64" height="43" rx="6" />
      <rect x="12" y="34" width="76" height="16" rx="3.5" fill={`url(#${gold})`} />
      <rect x="44.5" y="45" width="11" height="43" fill={`url(#${gold})`} />
      <path
        d="M50 35C2 26 26-4 50 31 75-4 98 26 50 35"
        fill="none"
        stroke={`url(#${gold})`}
        strokeWidth="7.5"
        strokeLinecap="round"
      />
      <path className={styles.knot} d="M50 27 59 38 50 49 41 38Z" stroke="#ffe7a0" />
      <path d="M22 56V72" stroke="#fff" strokeOpacity="0.75" strokeWidth="2.5" />
    </Ornament>
  );
}

interface Metal {
  light: string;
  middle: string;
  dark: string;
  ink: string;
}

const bronze: Metal = { light: '#ffdac0', middle: '#c48658', dark: '#7b482d', ink: '#562a18' };
const metals: Readonly<Record<number, Metal>> = {
  1: { light: '#fff1b2', middle: '#dda643', dark: '#8e5816', ink: '#553207' },
  2: { light: '#f1f5ff', middle: '#9eadc4', dark: '#54667e', ink: '#263342' },
};

const corners = 24;
const rosette = Array.from({ length: corners }, (_, corner) => {
  const angle = (corner * Math.PI) / 12 - Math.PI / 2;
  const radius = 35 * (corner % 2 === 0 ? 1.14 : 1.02);
  return `${(50 + radius * Math.cos(angle)).toFixed(2)},${(46 + radius * Math.sin(angle)).toFixed(2)}`;
}).join(' ');

/** The number of places that have a medal and stand on the podium. */
export const medalPlaces = 3;

/** A rosette with the number of the place. The number doesn't grow with the font size. */
export function RankingMedal({ place, size }: { place: number; size: number }) {
  const id = useId();
  const { light, middle, dark, ink } = metals[place] ?? bronze;
  return (
    <Ornament size={size} className={styles.medal}>
      <Gradient id={id} colors={[light, middle, dark]} />
      <path d="M25 63 20 98 38 86 49 98 52 66Z" fill={dark} />
      <path d="M75 63 80 98 62 86 51 98 48 66Z" fill={middle} />
      <polygon points={rosette} fill={`url(#${id})`} />
      <circle cx="50" cy="46" r="30.8" fill="none" stroke={light} strokeWidth="3.5" />
      <circle cx="50" cy="46" r="27" fill="none" stroke={dark} strokeOpacity="0.6" strokeWidth="1.8" />
      <text x="50" y="47" fill={ink}>
        {place}
      </text>
    </Ornament>
  );
}

/** The symbol beside amounts of diamonds. */
export function RankingGem({ size }: { size: number }) {
  const id = useId();
  return (
    <Ornament size={size}>
      <Gradient id={id} colors={['light-dark(#80e4f4, #cef6ff)', 'light-dark(#00789c, #2b9ed6)']} />
      <path d="M22 13H78L99 40 50 94 1 40Z" fill={`url(#${id})`} />
      <path className={styles.facets} d="M0 40H100M22 13 35 40 50 94 65 40 78 13M35 40 50 13 65 40" />
    </Ornament>
  );
}
