import type { Looks } from './portrait.ts';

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

export const yuki: Looks = {
  skin: '#f2c4a0',
  shade: '#c98770',
  hair: '#2a1a2e',
  hairLight: '#71456f',
  style: 'bun',
  clothes: '#3f7d5b',
  clothesLight: '#8ed1a2',
  lips: '#d8606c',
  rim: '#ffb36b',
  earrings: '#ffffff',
};
