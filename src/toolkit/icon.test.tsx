import ArrowBack from '@mui/icons-material/ArrowBackRounded';
import ChatBubble from '@mui/icons-material/ChatBubbleRounded';
import DoneAll from '@mui/icons-material/DoneAllRounded';
import PlayArrow from '@mui/icons-material/PlayArrowRounded';
import Send from '@mui/icons-material/SendRounded';
import { createRoot } from 'react-dom/client';
import { expect, test } from 'vitest';

test('directional icons are mirrored in right-to-left text, unless a parent keeps left to right', async () => {
  const place = document.body.appendChild(document.createElement('div'));
  place.dir = 'rtl';
  const root = createRoot(place);
  root.render(
    <>
      <ArrowBack />
      <Send />
      <ChatBubble />
      <DoneAll />
      <PlayArrow />
      <span dir="ltr">
        <ArrowBack />
      </span>
    </>,
  );
  const turned = () => [...place.querySelectorAll('svg')].map((icon) => getComputedStyle(icon).scale !== 'none');
  await expect.poll(turned).toEqual([true, true, false, false, false, false]);
  root.unmount();
  place.remove();
});
