import { galleryEntry } from '../../toolkit/gallery.tsx';
import { crownOfRank } from './donor_crown.ts';

for (const rank of [1, 2, 3]) galleryEntry(`crown of supporter ${rank}`, crownOfRank(rank), 44, 26);
