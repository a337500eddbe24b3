import { day, hour, minute } from '../../contract/durations.ts';
import { dayScenes, eveningScenes, fillings, morningScenes } from './sample_friendship_scenes.ts';

interface Line {
  /** Whether the second of the two friends wrote it. */
  bySecond: boolean;
  text: string;
  at: number;
}

const partsOfDay = [
  { from: 7.5, scenes: morningScenes },
  { from: 12.25, scenes: dayScenes },
  { from: 19.5, scenes: eveningScenes },
];

/** Generates this many messages between two friends: one or two conversations a day, the last one yesterday evening. */
export function longFriendship(length: number, now: number): Line[] {
  const lines: Line[] = [];
  const used: Record<string, number> = {};
  const fill = (text: string) =>
    text.replace(/\{(\S+?)\}/g, (_, name: string) => {
      used[name] = (used[name] ?? -1) + 1;
      const words = fillings[name]!;
      return words[used[name] % words.length]!;
    });

  const midnight = Math.floor(now / day) * day + 3 * hour;
  for (let talk = 0; lines.length < length; talk += 1) {
    const { from, scenes } = partsOfDay[(talk * 2 + 2) % partsOfDay.length]!;
    const scene = scenes[(Math.floor(talk / partsOfDay.length) * 5) % scenes.length]!;
    let at = midnight - (1 + Math.floor(talk / 1.5)) * day + from * hour + ((talk * 17) % 50) * minute;
    const said = scene.map((line, index) => {
      at += (((talk + index) % 3) + 0.4) * minute;
      return { bySecond: line.startsWith('- '), text: capitalised(fill(line.replace(/^- /, ''))), at };
    });
    lines.unshift(...said);
  }
  return lines.slice(-length);
}

function capitalised(text: string): string {
  return text.charAt(0).toUpperCase() + text.slice(1);
}
