import { openChatWith } from './open-person';

export function openUserProfile(userId: string): void {
  openChatWith(userId);
}
