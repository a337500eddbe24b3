import { galleryEntry } from '../../toolkit/gallery.tsx';
import { goldHeart, supremeHeart } from '../like_heart_painter.ts';
import { redHeart } from './red_heart_painter.ts';
import { supremeAura, supremeBurst } from './supreme_burst_painter.ts';

galleryEntry('red heart', redHeart, 64, 64);
galleryEntry('golden heart', goldHeart, 64, 64, 0.25);
galleryEntry('golden heart, faint', goldHeart, 64, 64, 0.75);
galleryEntry('supreme heart', supremeHeart, 64, 64, 0.25);
galleryEntry('supreme aura', supremeAura, 138, 138, 0.5);
for (const moment of [0.1, 0.5, 0.9]) galleryEntry('supreme burst', supremeBurst(36), 340, 340, moment);
