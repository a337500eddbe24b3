/*
 * Adds `orvikCoin` to the gallery under the name "OrvikCoin".
 */
import { galleryEntry } from '../toolkit/gallery.tsx';
import { orvikCoin } from '../widgets/coin_mark.tsx';

galleryEntry('OrvikCoin', orvikCoin, 96, 96);
