import type { Brush } from './brush.ts';
import { nightDrive } from './scene_drive.ts';
import { neonRace } from './scene_game.ts';
import { kitchen } from './scene_kitchen.ts';
import { musicStage } from './scene_music.ts';
import { livingRoom, studyCorner } from './scene_talk.ts';

export type Scene = (brush: Brush, phase: number) => void;

export const scenes: Record<string, Scene> = { livingRoom, studyCorner, musicStage, neonRace, kitchen, nightDrive };
