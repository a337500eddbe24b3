/*
 * Adds the three crowns to the gallery at twice their size in a row.
 */
import { galleryEntry } from '../../toolkit/gallery.tsx';
import { crownOfRank } from './supporter_crown.ts';

for (const rank of [1, 2, 3]) galleryEntry(`crown of supporter ${rank}`, crownOfRank(rank), 44, 26);
