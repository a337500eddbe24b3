/*
 * Plain colour and feature data for six people, each a Looks object that drawPortrait can paint.
 */
import type { Looks } from './portrait.ts';

/**
 * The value of earrings is both the switch and the colour: drawHead adds the rings only when it is
 * set.
 */
export const bia: Looks = {
  skin: '#e9a67d',
  shade: '#b96a50',
  hair: '#4a2118',
  hairLight: '#9c5231',
  style: 'long',
  clothes: '#8d2f6b',
  clothesLight: '#d9578f',
  lips: '#d1495f',
  rim: '#ff5fc0',
  earrings: '#ffd27a',
};

/**
 * A beard also makes drawEye leave out the short strokes at the outer corners of the eyes.
 */
export const davi: Looks = {
  skin: '#a9694a',
  shade: '#6f3c2d',
  hair: '#1c1214',
  hairLight: '#4b3230',
  style: 'short',
  clothes: '#1f6f78',
  clothesLight: '#43b3ae',
  lips: '#a84c4c',
  rim: '#5fd4ff',
  beard: true,
  glasses: true,
};

/**
 * As with earrings, setting headphones turns them on and gives the colour of their thin line and
 * glowing edges.
 */
export const luana: Looks = {
  skin: '#8d5338',
  shade: '#572b22',
  hair: '#21131a',
  hairLight: '#5a3040',
  style: 'curly',
  clothes: '#d98a1f',
  clothesLight: '#ffc55a',
  lips: '#b23a55',
  rim: '#9d7bff',
  headphones: '#41e8ff',
};

export const caio: Looks = {
  skin: '#dba07c',
  shade: '#a4634d',
  hair: '#2b2140',
  hairLight: '#6450a8',
  style: 'short',
  clothes: '#2a2350',
  clothesLight: '#5a49b8',
  lips: '#b9565c',
  rim: '#ff4fa3',
  headphones: '#ff4fa3',
};

export const priya: Looks = {
  skin: '#c98a5c',
  shade: '#94593a',
  hair: '#1d1220',
  hairLight: '#5a3350',
  style: 'long',
  clothes: '#c42559',
  clothesLight: '#f4567f',
  lips: '#b8354c',
  rim: '#ffc46b',
  earrings: '#ffe08a',
};

export const kenji: Looks = {
  skin: '#f3c9a4',
  shade: '#c4906b',
  hair: '#17131c',
  hairLight: '#4a4658',
  style: 'short',
  clothes: '#2b3a5e',
  clothesLight: '#52699c',
  lips: '#bf6c62',
  rim: '#ffb45e',
  glasses: true,
};
