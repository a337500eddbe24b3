/*
 * Hands the app's long-lived controllers to components through one React context and a set of
 * small hooks. The hooks get the context's value from `useScopes` and pick one controller from it.
 * The hooks for members take a longer path: `useMemberIfAny` subscribes to the `member` notifier,
 * and `useMember` throws while it holds no controllers.
 */
import { createContext, useContext } from 'react';
import type { AppearanceController } from './appearance/appearance_controller.ts';
import type { ChatCallController } from './calls/call_controller.ts';
import type { ChatController } from './chat/chat_controller.ts';
import type { OrvikApi } from './data/api.ts';
import type { MemberControllers } from './member_controllers.ts';
import type { PushController } from './push/push_controller.ts';
import type { Drafts } from './session/drafts.ts';
import type { LegalController } from './session/legal/legal_controller.ts';
import type { SessionController } from './session/session_controller.ts';
import type { ValueNotifier } from './toolkit/notifier.ts';
import { useSelect } from './toolkit/use_select.ts';
import type { DeviceStore } from './wallet/app_store/device_store.ts';

/** The controllers that live as long as the app. app.tsx provides them. */
export interface AppScopes {
  session: SessionController;
  appearance: AppearanceController;
  legal: LegalController;
  drafts: Drafts;
  /** Undefined until a user is signed in. */
  member: ValueNotifier<MemberControllers | undefined>;
}

/**
 * The default is undefined so that `useScopes` can tell a missing provider from a real value and
 * fail with a clear message.
 */
export const AppScope = createContext<AppScopes | undefined>(undefined);

function useScopes(): AppScopes {
  const scopes = useContext(AppScope);
  if (!scopes) throw new Error('This component needs an AppScope above it.');
  return scopes;
}

/**
 * These hooks return the controller without subscribing to it. A component that must render again
 * when the controller changes selects from it with `useSelect`.
 */
export const useSession = (): SessionController => useScopes().session;
export const useApi = (): OrvikApi => useScopes().session.api;
export const useAppearance = (): AppearanceController => useScopes().appearance;
export const useLegal = (): LegalController => useScopes().legal;
export const useDrafts = (): Drafts => useScopes().drafts;

/** For components that guests see too. */
export const useMemberIfAny = (): MemberControllers | undefined => useSelect(useScopes().member, ({ value }) => value);

/** `SessionGate` renders pages for members only when these controllers exist. */
function useMember(): MemberControllers {
  const member = useMemberIfAny();
  if (!member) throw new Error('This component is for signed-in people.');
  return member;
}

/**
 * These throw for a guest, so a component that guests can see has to start from `useMemberIfAny`.
 */
export const usePush = (): PushController => useMember().push;
export const useChat = (): ChatController => useMember().chat;
export const useCalls = (): ChatCallController => useMember().calls;
export const useDeviceStore = (): DeviceStore => useMember().store;
