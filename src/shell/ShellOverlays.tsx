import { type ComponentType, useEffect, useState, useSyncExternalStore } from 'react';
import { arePanesCovered, isAppCovered, onPanesCovered } from '../calls/panes-in-sight';
import { type AppEvents, emitAppEvent, onAppEvent } from '../core/events';
import { useAuthStore } from '../core/stores/auth-store';
import { findMessage, useChatStore } from '../core/stores/chat-store';
import { onMessagesRemoved, type Removal } from '../core/stores/removal-news';
import { isNumericId } from '../core/text/ids';
import { isNativeApp } from '../platform/app-kind';
import { runWhenIdle } from '../platform/browser/idle';
import { useLightboxStore } from '../message/viewer/lightbox-store';
import { showSystemNotice, useShownNotice } from '../notifications/service-notices/shown-notice';
import { InAppToastHost } from '../ui/layers/InAppToastHost';
import { lateDialog, lateExtra } from '../ui/layers/late';
import { openChat } from './navigation/open-chat';
import { type IncomingShare, watchSharedContent } from './navigation/shared-content';
import { overlay, Overlays } from './overlay';
import { Panel } from './screens';
import { shownChatId, useShellStore } from './shell-state';
import { useQuietMoment } from './use-quiet-moment';

const UpdateScreen = lateExtra(() => import('./update/UpdateScreen').then((module) => module.UpdateScreen));
const FirstRunFlow = lateExtra(() => import('./FirstRunFlow').then((module) => module.FirstRunFlow));
const ForwardModal = lateDialog(() =>
  import('../conversation/overlays/ForwardModal').then((module) => module.ForwardModal),
);
const Lightbox = lateDialog(() => import('../message/viewer/Lightbox').then((module) => module.Lightbox));
const PermissionRequestModal = lateExtra(() =>
  import('../ui/layers/PermissionRequestModal').then((module) => module.PermissionRequestModal),
);
const EmergencyAlerts = lateExtra(() =>
  import('../notifications/emergency/EmergencyAlerts').then((module) => module.EmergencyAlerts),
);

const SystemNotificationModal = lateExtra(() =>
  import('../notifications/service-notices/SystemNotificationModal').then((module) => module.SystemNotificationModal),
);

const ShareToChatModal = lateExtra(() =>
  import('../composer/sharing/ShareToChatModal').then((module) => module.ShareToChatModal),
);

/**
 * The parts that cover the panes, from the lowest to the highest: dialogs for sharing and forwarding, notices, and
 * above them the emergency alert. A new part needs only a line here. Parts for all pages are in `RootLayout.tsx`.
 */
const OVERLAYS: ComponentType[] = [
  overlay({ Component: Panel, useProps: useProfilePanel }),
  overlay({ Component: Panel, useProps: useServicesPanel }),
  overlay({ Component: Panel, useProps: useAvailabilityPanel }),
  overlay({ Component: Lightbox, useProps: useLightbox }),
  overlay({ Component: ShareToChatModal, useProps: useSharedContent }),
  overlay({ Component: UpdateScreen, useProps: () => isNativeApp() && {}, layer: 'update' }),
  overlay({ Component: FirstRunFlow }),
  overlay({ Component: ForwardModal, useProps: useForwarding }),
  overlay({ Component: InAppToastHost, useProps: useToasts }),
  overlay({ Component: PermissionRequestModal, useProps: useNotificationPrompt }),
  overlay({ Component: SystemNotificationModal, useProps: useServiceMessage }),
  overlay({ Component: EmergencyAlerts, useProps: useAlertRecipient, layer: 'emergency' }),
];

export const ShellOverlays = () => <Overlays parts={OVERLAYS} />;

/** Toasts lie above dialogs and viewers, which must not hide the chat. */
const openToldChat = (chatId: string): void => void emitAppEvent('chat-notif-click', { chatId });

function useToasts() {
  const chatId = useShellStore(shownChatId);
  const isChatCovered = useSyncExternalStore(onPanesCovered, arePanesCovered);
  return {
    onOpenChat: openToldChat,
    chatInSight: isChatCovered ? null : chatId,
    isCovered: useSyncExternalStore(onPanesCovered, isAppCovered),
  };
}

function useProfilePanel() {
  const isShown = useShellStore(({ profileChat }) => profileChat !== null);
  return isShown && { name: 'profile' as const };
}

function useServicesPanel() {
  const isShown = useShellStore(({ isServicesOpen }) => isServicesOpen);
  return isShown && { name: 'services' as const };
}

function useAvailabilityPanel() {
  const isShown = useShellStore(({ isAvailabilityOpen }) => isAvailabilityOpen);
  return isShown && { name: 'availability' as const };
}

/** The dialog for forwarding messages. Every part of the app can open it with an event. */
function useForwarding() {
  const [request, setRequest] = useState<AppEvents['chat-forward-message'] | null>(null);
  useEffect(() => onAppEvent('chat-forward-message', setRequest), []);
  // With a deleted message among them, the service would forward none.
  useEffect(() => onMessagesRemoved((removal) => setRequest(without(removal))), []);
  return request && { ...request, onClose: () => setRequest(null) };
}

/** Only messages of the service count. Others may disappear because they are being sent. */
function without({ chatId, messageIds = [] }: Removal) {
  const goneIds = messageIds.filter(isNumericId).flatMap((id) => [id, findMessage(chatId, id)?.clientId]);
  return (request: AppEvents['chat-forward-message'] | null) => {
    const left = request?.messageIds.filter((id) => !goneIds.includes(id)) ?? [];
    return request && left.length > 0 ? { ...request, messageIds: left } : null;
  };
}

/** The media viewer. Its code loads while the user reads the first chat, so that photos open at once. */
function useLightbox() {
  const isReading = useChatStore(({ activeChatId }) => activeChatId !== null);
  useEffect(() => {
    if (isReading) runWhenIdle(() => void Lightbox.preload());
  }, [isReading]);
  const isOpen = useLightboxStore(({ url }) => url !== null);
  return isOpen && { onClose: useLightboxStore.getState().close };
}

/** Content that another app has shared with this one. */
function useSharedContent() {
  const isSignedIn = useShellStore((state) => state.isSignedIn);
  const [share, setShare] = useState<IncomingShare | null>(null);
  useEffect(() => (isSignedIn ? watchSharedContent(setShare) : undefined), [isSignedIn]);
  return isSignedIn && share && { share, onClose: () => setShare(null), onOpenChat: openChat };
}

function useAlertRecipient() {
  const userId = useAuthStore(({ user }) => user?.id);
  return userId !== undefined && { userId };
}

/** Asks for the permission to show notifications when it is missing. */
function useNotificationPrompt() {
  const [isNeeded, setNeeded] = useState(false);
  useEffect(() => onAppEvent('chat-notification-permission-needed', () => setNeeded(true)), []);
  const isDue = useQuietMoment(isNeeded);
  return isDue && { permission: 'notifications' as const, onClose: () => setNeeded(false) };
}

/** A notice of the service that the user must read. */
function useServiceMessage() {
  const notice = useShownNotice((state) => state.notice);
  return notice && { notice, onClose: () => showSystemNotice(null) };
}
