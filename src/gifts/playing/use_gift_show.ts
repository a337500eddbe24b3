import { useEffect, useState } from 'react';
import { useReducedMotion } from '../../toolkit/media_queries.ts';
import { useRoute } from '../../toolkit/navigator.tsx';
import { type GiftPlace, GiftShow } from './gift_show.ts';

/** Plays gifts while the calling component is mounted. `open` must be a stable function. */
export function useGiftShow(open: () => GiftPlace): GiftShow | undefined {
  const { isCovered } = useRoute();
  const isStill = useReducedMotion();
  const [show, setShow] = useState<GiftShow>();
  useEffect(() => {
    const show = new GiftShow(open());
    setShow(show);
    return () => show.dispose();
  }, [open]);
  useEffect(() => show?.adapt({ isVisible: !isCovered, isStill }), [show, isCovered, isStill]);
  return show;
}
