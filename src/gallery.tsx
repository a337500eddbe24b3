// The development server shows this at /gallery; the built app has no such page.
import './theme.css';
import { createRoot } from 'react-dom/client';
import { GalleryPage } from './toolkit/gallery.tsx';

import.meta.glob('./**/*.gallery.ts', { eager: true });
createRoot(document.getElementById('root')!).render(<GalleryPage />);
