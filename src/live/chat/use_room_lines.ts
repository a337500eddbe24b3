import { useEffect, useState } from 'react';
import type { LiveMessage } from '../../people/live_message.ts';
import type { LiveController } from '../room/live_controller.ts';

const breathingSpace = 200;

/** The lines of a room: at once in a quiet one, several together in a busy one, which costs little more than one. */
export function useRoomLines(controller: LiveController): readonly LiveMessage[] {
  const [taken, setTaken] = useState({ controller, messages: controller.chat.messages });
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let takenAt = Number.NEGATIVE_INFINITY;
    let messages: readonly LiveMessage[] | undefined;
    const take = () => {
      timer = undefined;
      if (controller.chat.messages === messages) return;
      takenAt = performance.now();
      messages = controller.chat.messages;
      setTaken({ controller, messages });
    };
    const listen = () => {
      if (timer !== undefined || controller.chat.messages === messages) return;
      const wait = takenAt + breathingSpace - performance.now();
      if (wait > 0) timer = setTimeout(take, wait);
      else take();
    };
    const stopListening = controller.addListener(listen);
    take();
    return () => {
      stopListening();
      clearTimeout(timer);
    };
  }, [controller]);
  return taken.controller === controller ? taken.messages : controller.chat.messages;
}
