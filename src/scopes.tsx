import { createContext, useContext } from 'react';
import type { AppearanceController } from './appearance/appearance_controller.ts';
import type { ChatCallController } from './calls/call_controller.ts';
import type { ChatController } from './chat/chat_controller.ts';
import type { OrvikApi } from './data/api.ts';
import type { PushController } from './push/push_controller.ts';
import type { Drafts } from './session/drafts.ts';
import type { LegalController } from './session/legal/legal_controller.ts';
import type { SessionController } from './session/session_controller.ts';

/** The controllers that live as long as the app; app.tsx creates them and hands them down. */
export interface AppScopes {
  session: SessionController;
  appearance: AppearanceController;
  legal: LegalController;
  drafts: Drafts;
  push: PushController;
  chat: ChatController;
  calls: ChatCallController;
}

export const AppScope = createContext<AppScopes | undefined>(undefined);

function useScopes(): AppScopes {
  const scopes = useContext(AppScope);
  if (!scopes) throw new Error('This component needs an AppScope above it.');
  return scopes;
}

export const useSession = (): SessionController => useScopes().session;
export const useApi = (): OrvikApi => useScopes().session.api;
export const useAppearance = (): AppearanceController => useScopes().appearance;
export const useLegal = (): LegalController => useScopes().legal;
export const useDrafts = (): Drafts => useScopes().drafts;
export const usePush = (): PushController => useScopes().push;
export const useChat = (): ChatController => useScopes().chat;
export const useCalls = (): ChatCallController => useScopes().calls;
