/*
 * Gathers the scene functions under their names, so that a scene can be picked by a string.
 */
import type { Brush } from './brush.ts';
import { bubbleGame } from './scene_bubbles.ts';
import { nightDrive } from './scene_drive.ts';
import { neonRace } from './scene_game.ts';
import { inkFlowers } from './scene_ink.ts';
import { kitchen } from './scene_kitchen.ts';
import { musicStage } from './scene_music.ts';
import { pianoBar } from './scene_piano.ts';
import { moonSea } from './scene_sea.ts';
import { livingRoom, studyCorner } from './scene_talk.ts';
import { terrace } from './scene_terrace.ts';

export type Scene = (brush: Brush, phase: number) => void;

/**
 * The shorthand makes each function's name its key: renaming a function also changes the string
 * that finds it.
 */
export const scenes: Record<string, Scene> = {
  livingRoom,
  studyCorner,
  musicStage,
  neonRace,
  kitchen,
  nightDrive,
  terrace,
  pianoBar,
  bubbleGame,
  moonSea,
  inkFlowers,
};
